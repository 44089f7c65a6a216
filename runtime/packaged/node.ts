/** The machine alone, for projects that run under Node without a stage. */
import "./older-engines.ts";

export { VirtualMachine } from "../vm.ts";
