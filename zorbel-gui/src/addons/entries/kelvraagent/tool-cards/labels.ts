import type { ToolCallStatus } from "../chat/export.ts";
import { msg } from "../texts.ts";
import { agentToolSchemas } from "../tools/schemas.ts";

const known: ReadonlySet<string> = new Set(agentToolSchemas.map((tool) => tool.function.name));

/** What a tool does, in words. One that we don't have, which a model may ask for all the same, keeps its name. */
export const toolActionLabel = (name: string): string => (known.has(name) ? msg(`tools.do-${name}`) : name);

export const toolStatusLabel = (status: ToolCallStatus): string => msg(`tools.status-${status}`);
