interface TreeNode {
  type: string;
  children?: TreeNode[];
  value?: string;
  position?: { start: { offset?: number }; end: { offset?: number } };
}

const DEEPEST = 40;

/** Markup within markup within markup, hundreds of times, would break the page: below this depth it stays as written. */
export function limitDepth() {
  return (tree: unknown, file: { toString(): string }) => {
    let level = [tree as TreeNode];
    for (let depth = 0; level.length; depth++) {
      level = level.flatMap((node) => {
        if (depth < DEEPEST || !node.children) return node.children ?? [];
        const { end, start } = node.position ?? {};
        node.children = [{ type: "text", value: String(file).slice(start?.offset, end?.offset) }];
        return [];
      });
    }
  };
}
