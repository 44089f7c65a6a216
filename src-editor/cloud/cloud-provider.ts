type Report = (message: { varUpdate: { name: string; value: string | number | boolean } }) => void;

/** Shares cloud variables between the windows of this computer. Nothing is stored. */
export class CloudProvider {
  private readonly channel = new BroadcastChannel("pqd:cloud-provider:v1");

  constructor(report: Report) {
    this.channel.onmessage = ({ data }) => {
      const { name, value } = data ?? {};
      if (typeof name === "string" && ["string", "number", "boolean"].includes(typeof value)) {
        report({ varUpdate: { name, value } });
      }
    };
  }

  updateVariable(name: string, value: unknown): void {
    this.channel.postMessage({ name, value });
  }

  requestCloseConnection(): void {
    this.channel.close();
  }

  // Every window has the variables of its own project.
  createVariable(): void {}
  renameVariable(): void {}
  deleteVariable(): void {}
}
