type Probe = (port: number) => Promise<boolean>;

/** A page cannot look without leaving the whole address of its attempt in the browser's console. */
let probe: Probe = async () => true;

export function setPortProbe(host: Probe): void {
  probe = host;
}

/** Whether a program of this machine listens on the port; true where nobody can tell. */
export const isListening: Probe = (port) => probe(port).catch(() => true);
