import { readdir, readFile } from "node:fs/promises";
import path from "node:path";
import { type Plugin, parseSync } from "vite";

const VIRTUAL = "virtual:english-messages";
const RESOLVED = `\0${VIRTUAL}`;

export type MessageTable = Record<string, string>;

interface Node {
  type: string;
  [field: string]: any;
}

/** The text of a string literal, of a joined pair of them or of a template without values. */
function literalText(node: Node | null | undefined): string | undefined {
  if (!node) return undefined;
  if (node.type === "JSXExpressionContainer") return literalText(node.expression);
  if (node.type === "Literal" && typeof node.value === "string") return node.value;
  if (node.type === "TemplateLiteral" && node.quasis.length === 1) return node.quasis[0].value.cooked;
  if (node.type === "BinaryExpression" && node.operator === "+") {
    const [left, right] = [literalText(node.left), literalText(node.right)];
    return left === undefined || right === undefined ? undefined : left + right;
  }
  return undefined;
}

function fieldsOf(node: Node): Map<string, Node> | undefined {
  if (node.type === "ObjectExpression") {
    return new Map(
      node.properties.map((property: Node) => [property.key?.name ?? property.key?.value, property.value]),
    );
  }
  if (node.type === "JSXOpeningElement") {
    return new Map(node.attributes.map((attribute: Node) => [attribute.name?.name, attribute.value]));
  }
}

/** The message descriptors of a source text: whatever has an `id` and a `defaultMessage`. */
export function findMessages(source: string, file: string): MessageTable {
  const messages: MessageTable = {};
  const visit = (node: Node) => {
    const fields = fieldsOf(node);
    if (fields?.has("defaultMessage")) {
      const id = literalText(fields.get("id"));
      const text = literalText(fields.get("defaultMessage"));
      // A wording or id made at run time belongs to a descriptor that stands elsewhere.
      if (id !== undefined && text !== undefined) messages[id] = text;
    }
    for (const child of Object.values(node)) {
      for (const part of Array.isArray(child) ? child : [child]) if (part?.type) visit(part);
    }
  };
  if (source.includes("defaultMessage")) visit(parseSync(file, source).program as unknown as Node);
  return messages;
}

/** The English wordings of all components below the given folders, and a line for each id that has two. */
export async function gatherEnglishMessages(
  folders: string[],
): Promise<{ messages: MessageTable; conflicts: string[] }> {
  const origins = new Map<string, { text: string; file: string }>();
  const conflicts: string[] = [];
  for (const folder of folders) {
    const entries = await readdir(folder, { recursive: true }).catch(() => []);
    for (const entry of entries.sort()) {
      if (!/\.tsx?$/.test(entry) || /\.(test|d)\.tsx?$/.test(entry)) continue;
      const file = path.join(folder, entry);
      for (const [id, text] of Object.entries(findMessages(await readFile(file, "utf8"), file))) {
        const known = origins.get(id);
        if (!known) origins.set(id, { text, file });
        else if (known.text !== text) conflicts.push(`${id}: "${known.text}" in ${known.file}, "${text}" in ${file}`);
      }
    }
  }
  const messages = Object.fromEntries([...origins].map(([id, { text }]) => [id, text]));
  return { messages, conflicts };
}

/** Where the editor's texts stand, from the project's folder. */
export const messageFolders = (projectFolder: string): string[] =>
  ["zorbel-gui/src", "widgets", "src-editor", "paint-editor/src", "runtime/extensions"].map((folder) =>
    path.join(projectFolder, folder),
  );

/** Makes the table of English texts, by message id, from the wordings that the components give. */
export function englishMessages(projectFolder: string): Plugin {
  return {
    name: "english-messages",
    resolveId: (source) => (source === VIRTUAL ? RESOLVED : null),
    async load(id) {
      if (id !== RESOLVED) return null;
      const { messages, conflicts } = await gatherEnglishMessages(messageFolders(projectFolder));
      for (const conflict of conflicts) this.warn(`Two wordings for the message ${conflict}`);
      return `export default JSON.parse(${JSON.stringify(JSON.stringify(messages))});`;
    },
  };
}
