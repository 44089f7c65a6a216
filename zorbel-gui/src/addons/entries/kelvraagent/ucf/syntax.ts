/*
 * Reads names, members and constants out of an acorn syntax tree without running any of the text.
 * `membersOf` turns an object expression into pairs in their written order, and
 * `evaluateUcfLiteral` and `parameterName` build on it, so the `UcfError` it throws for a spread,
 * a computed key or an accessor passes through them too. Other shapes that do not fit give
 * undefined, which callers have to tell apart from the constant null.
 */
import type { Expression, ObjectExpression } from "acorn";
import { UcfError } from "./error.ts";

export type Value = Expression | { type: "SpreadElement" } | null;
export type Members = [key: string, value: Value][];

/** The name of a call such as `looks.say`, or nothing if it is none. */
export function dottedCalleeName(node: Value): string | undefined {
  if (node?.type === "Identifier") return node.name;
  if (node?.type !== "MemberExpression" || node.computed || node.property.type !== "Identifier") return undefined;
  // Works from the last name back to the first, so one part that is no plain name spoils the
  // whole: `a.b.c` gives "a.b.c", but `f().c` gives undefined.
  const object = dottedCalleeName(node.object as Expression);
  return object === undefined ? undefined : `${object}.${node.property.name}`;
}

export function membersOf(node: ObjectExpression): Members {
  return node.properties.map((member) => {
    // A method in short form, `{ DO() {} }`, passes, as its kind is "init" as well.
    if (member.type !== "Property" || member.computed || member.kind !== "init") {
      throw new UcfError("Arguments are written as { NAME: value }.", member.start);
    }
    const { key } = member;
    return [key.type === "Identifier" ? key.name : String((key as { value: unknown }).value), member.value];
  });
}

/** Constants, lists and records of constants; undefined for everything else. */
export function evaluateUcfLiteral(node: Value): unknown {
  switch (node?.type) {
    case "Literal":
      return node.value;
    case "TemplateLiteral":
      return node.expressions.length ? undefined : node.quasis[0]?.value.cooked;
    case "UnaryExpression": {
      const value = evaluateUcfLiteral(node.argument);
      return typeof value === "number" && /^[-+]$/.test(node.operator)
        ? node.operator === "-"
          ? -value
          : value
        : undefined;
    }
    case "ArrayExpression":
      // Places must not shift, so a hole or anything not constant becomes null: `[1, f(), 2]`
      // gives `[1, null, 2]`.
      return node.elements.map((element) => evaluateUcfLiteral(element) ?? null);
    case "ObjectExpression":
      return Object.fromEntries(membersOf(node).map(([name, value]) => [name, evaluateUcfLiteral(value) ?? null]));
    default:
      return undefined;
  }
}

/** The name in a reporter of a custom block's parameter. */
export function parameterName(node: Value): unknown {
  const [head] = node?.type === "CallExpression" ? node.arguments : [];
  if (head?.type !== "ObjectExpression") return undefined;
  return evaluateUcfLiteral(membersOf(head).find(([name]) => /^(\$field_)?VALUE$/.test(name))?.[1] ?? null);
}

/**
 * A bare name counts as well, so `looks.show` without its brackets is a call here.
 */
export const isCall = (node: Value): boolean => node?.type === "CallExpression" || dottedCalleeName(node) !== undefined;
