import type { RuntimeHost } from "../model/host.ts";
import { SCALAR, type Variable } from "../model/variable.ts";

/** Keeps cloud variables in step between all who play the project. */
export interface CloudProvider {
  createVariable(name: string, value: unknown): void;
  updateVariable(name: string, value: unknown): void;
  renameVariable(oldName: string, newName: string): void;
  deleteVariable(name: string): void;
  requestCloseConnection(): void;
}

export class Cloud {
  provider: CloudProvider | null = null;
  /** How many cloud variables a project may have. */
  readonly options = { limit: 10 };

  constructor(private readonly host: RuntimeHost) {}

  setProvider(provider: CloudProvider | null): void {
    this.provider = provider;
  }

  variables(): Variable[] {
    return Object.values(this.host.getTargetForStage()?.variables ?? {}).filter((variable) => variable.isCloud);
  }

  /** From outside: sets the value without telling the provider. */
  postData({ varUpdate }: { varUpdate?: { name: string; value: unknown } }): void {
    if (!varUpdate) return;
    const variable = this.host.getTargetForStage()?.lookupVariableByNameAndType(varUpdate.name, SCALAR);
    if (variable?.isCloud) variable.value = varUpdate.value;
  }

  requestCreateVariable(variable: Variable): void {
    this.provider?.createVariable(variable.name, variable.value);
  }

  /** Called whenever a script or the editor sets a cloud variable. */
  requestUpdateVariable(name: string, value: unknown): void {
    this.provider?.updateVariable(name, value);
  }

  requestRenameVariable(oldName: string, newName: string): void {
    this.provider?.renameVariable(oldName, newName);
  }

  requestDeleteVariable(name: string): void {
    this.provider?.deleteVariable(name);
  }

  requestCloseConnection(): void {
    this.provider?.requestCloseConnection();
  }
}
