/*
 * Checks the way from tool calls and their answers to the views, summaries and change counts that
 * the cards show. Two small helpers build the messages, and most tests pass them through
 * buildToolCallViews, while others go directly to the patch parser or to the summary of the latest
 * patches. Nothing is rendered, so these tests cover the data and not the components.
 */
import { expect, test } from "vitest";
import type { ChatMessage, ToolCall } from "../chat/types.ts";
import { summarizeLatestPatches } from "./changes.ts";
import { parsePatchForDisplay } from "./patch-view.ts";
import { buildToolCallViews } from "./views.ts";

/**
 * Arguments given as text are used unchanged, which lets a test hand over JSON that breaks off in
 * the middle.
 */
const call = (id: string, name: string, args: object | string = {}): ToolCall => {
  return {
    id,
    type: "function",
    function: { name, arguments: typeof args === "string" ? args : JSON.stringify(args) },
  };
};
/**
 * The answer is tied to its call by tool_call_id; its own id gets a "!" so that the two differ.
 * Text results stay raw, which stands for plain or cut answers.
 */
const answer = (id: string, result: unknown): ChatMessage => {
  const content = typeof result === "string" ? result : JSON.stringify(result);
  return { id: `${id}!`, role: "tool", tool_call_id: id, content };
};

// Each row makes one call with one answer after the reply has ended. The rows with "more
// characters" hold JSON that was cut: it cannot be parsed, so a success says "Finished" instead of
// counting entries, and a failure gets the general error text.
test.each<[tool: string, args: object, result: unknown, status: string, summary: string]>([
  [
    "applyPatch",
    {},
    { success: true, changedFiles: ["/a"], scriptOperationCount: 2 },
    "success",
    "1 file, 2 script changes",
  ],
  ["applyPatch", {}, { success: true, changedFiles: [] }, "success", "Changes made"],
  ["applyPatch", {}, { success: false, error: "No such script" }, "error", "No such script"],
  ["applyPatch", {}, "Error: Patch is empty", "error", "This did not work"],
  [
    "applyPatch",
    {},
    { success: true, changedFiles: ["/a"], scriptOperationCount: 1, syncResults: [{ path: "/a", costumeIndex: 0 }] },
    "success",
    "1 file changed",
  ],
  ["getDiagnostics", {}, { success: false, valid: false, diagnostics: [{}] }, "error", "Found something to mend"],
  ["getDiagnostics", {}, { success: false, valid: false, error: "No such file" }, "error", "No such file"],
  ["readFile", { path: "/a" }, { startLine: 0, totalLines: 9 }, "success", "/a · lines 1-9"],
  ["readFile", {}, "plain", "success", "File · lines 1-?"],
  ["searchBlocks", {}, { matches: [1, 2] }, "success", "2 results found"],
  ["listFiles", {}, [1], "success", "1 file listed"],
  ["listFiles", {}, '[{"path":"/a"\n... [9 more characters.', "success", "Finished"],
  ["getDiagnostics", {}, '{"success":false,"val\n... [9 more characters.', "error", "This did not work"],
  ["addCostumeWithSvg", {}, { success: true, targetName: "Pip", costumeName: "red" }, "success", "Pip · red"],
  ["toString", {}, { success: true }, "success", "Finished"],
])("%s %j gives %j: %s, %s", (tool, args, result, status, summary) => {
  const [view] = buildToolCallViews([call("a", tool, args)], [answer("a", result)], false);
  expect(view).toMatchObject({ status, summary });
});

test("a call without an answer runs for as long as the reply comes in", () => {
  // The first call has an answer with empty content, which counts the same as the second call's
  // missing one.
  const calls = [call("a", "listFiles"), call("b", "applyPatch", '{"patch":"*** Beg')];
  const statuses = (isGenerating: boolean, known?: ReturnType<typeof buildToolCallViews>) =>
    buildToolCallViews(calls, [answer("a", "")], isGenerating, known);
  const running = statuses(true);
  expect(running.map(({ status }) => status)).toEqual(["running", "running"]);
  // Passing the running views as known checks that they are not reused once generating stops.
  // Nothing else about the calls has changed, so only the comparison of status and isGenerating
  // makes the builder start over.
  expect(statuses(false, running).map(({ status }) => status)).toEqual(["error", "error"]);
});

test("calls of several replies may share an id", () => {
  const calls = [call("0", "readFile", { path: "/a" }), call("0", "readFile", { path: "/b" })];
  // Both answers carry the id "0", so they have to be used up in order: the first goes to /a and
  // the second to /b.
  const answers = [answer("0", { endLine: 3 }), answer("0", { success: false, error: "Gone" })];
  expect(buildToolCallViews(calls, answers, false).map(({ summary }) => summary)).toEqual(["/a · lines 1-3", "Gone"]);
});

test("a patch shows with the numbers of its lines", () => {
  // The header starts the old lines at 10 and the new ones at 12. The context line moves both on,
  // so "old" is 11 and "new" is 13. The bare line without a sign counts as an added empty line,
  // and after an "@@" without numbers the lines have none. The \r of each line end must not reach
  // the texts.
  const patch =
    "*** Begin Patch\r\n*** Update File: /a\r\n@@ -10,2 +12 @@\r\n same\r\n-old\r\n+new\r\n\r\n@@\r\n end\r\n*** End Patch";
  const [file] = parsePatchForDisplay(patch);
  expect(file).toMatchObject({ path: "/a", added: 2, deleted: 1, truncated: false });
  expect(file!.lines).toEqual([
    { kind: "meta", text: "@@ -10,2 +12 @@" },
    { kind: "context", text: "same", oldLine: 10, newLine: 12 },
    { kind: "delete", text: "old", oldLine: 11 },
    { kind: "add", text: "new", newLine: 13 },
    { kind: "add", text: "", newLine: 14 },
    { kind: "meta", text: "@@" },
    { kind: "context", text: "end" },
  ]);
});

test("a file's whole new text is new with all its indented lines", () => {
  // There is no "@@" here, so the leading spaces of "  move();" belong to the text and do not mark
  // it as context.
  const [file] = parsePatchForDisplay("*** Update File: /a\nrepeat(() => {\n  move();\n});");
  expect(file).toMatchObject({ added: 3, deleted: 0 });
  expect(file!.lines[1]).toEqual({ kind: "add", text: "  move();" });
});

test("the summary of a reply counts long patches in full, and those that failed not at all", () => {
  // The patch adds 199 lines and deletes one after them. The parsed view leaves out the last 20
  // added lines and the deleted one, so the summary below cannot take its numbers from that view.
  const patch = `*** Update File: /a\n@@\n${"+line\n".repeat(199)}-line`;
  expect(parsePatchForDisplay(patch)[0]).toMatchObject({ added: 179, deleted: 0, truncated: true });
  const done = { success: true, changedFiles: ["/a", "/b"], syncResults: [{ path: "/a", operationCount: 2 }] };
  // The first patch stands before the user's message and belongs to an earlier reply. Of the two
  // after it, which share the id "a", the second failed, so neither its lines nor its "/c" may
  // appear.
  const messages: ChatMessage[] = [
    { id: "0", role: "assistant", content: "", tool_calls: [call("x", "applyPatch", { patch })] },
    answer("x", done),
    { id: "1", role: "user", content: "" },
    { id: "2", role: "assistant", content: "", tool_calls: [call("a", "applyPatch", { patch })] },
    answer("a", done),
    { id: "3", role: "assistant", content: "", tool_calls: [call("a", "applyPatch", { patch })] },
    answer("a", { success: false, changedFiles: ["/c"] }),
  ];
  expect(summarizeLatestPatches(messages, true)).toBeNull();
  // /b was reported as changed but is not in the patch, so it is listed with zeros; the 2
  // operations of /a come from its sync result.
  expect(summarizeLatestPatches(messages, false)).toEqual({
    files: [
      { path: "/a", added: 199, deleted: 1, operations: 2 },
      { path: "/b", added: 0, deleted: 0, operations: 0 },
    ],
    added: 199,
    deleted: 1,
    operations: 2,
  });
});
