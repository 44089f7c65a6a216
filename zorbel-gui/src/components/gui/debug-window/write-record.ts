import { openLocalBackpack, putLocalBackpackRecord } from "../../../lib/backpack/local-store.ts";
import { fixedText } from "../../../lib/fixed-text.ts";

/** Runs a step. Its failure gets the text that says which one it was. */
async function attempt<Result>(failure: string, step: () => Result | Promise<Result>): Promise<Result> {
  try {
    return await step();
  } catch (error) {
    const { cause = error } = error as Error;
    throw new Error(fixedText(failure, { error: cause instanceof SyntaxError ? cause.message : cause }));
  }
}

/** Writes the record that the text describes, the first one of a list, and tells an open backpack. */
export async function writeRecord(text: string): Promise<void> {
  const data = await attempt("JSON 解析错误: {error}", () => JSON.parse(text) as unknown);
  const record = Array.isArray(data) ? data[0] : data;
  if (!record) throw new Error(fixedText("错误：传入的数据数组为空或无效！"));
  await attempt("打开数据库失败: {error}", openLocalBackpack);
  await attempt("写入失败: {error}", () => putLocalBackpackRecord(record));
  window.dispatchEvent(new Event("backpack-refresh"));
}
