/*
 * Shows a text field for a JSON record, passes the text to `writeRecord` when asked, and reports
 * the outcome below the field. Text and outcome live twice: in the component's state, which draws
 * them, and in a module variable, from which the next opening starts. Both are set together in
 * `change`, so edits must go through it.
 */
import { useState } from "react";
import { classNames } from "#widgets/class-names.ts";
import { Modal } from "#widgets/dialogs/modal.tsx";
import { Notice } from "#widgets/dialogs/notice.tsx";
import promptStyles from "#widgets/dialogs/prompt.module.css";
import textStyles from "#widgets/dialogs/text-body.module.css";
import { fixedText } from "../../../lib/fixed-text.ts";
import styles from "./local-data-debug-dialog.module.css";
import { writeRecord } from "./write-record.ts";

interface Content {
  value: string;
  /**
   * Null until a write has ended, and again once the text is edited, since the outcome then no
   * longer belongs to what the field shows.
   */
  result: { tone: "danger" | "good"; text: string } | null;
}

/** Stays as the user left it for as long as the page lives. */
let last: Content = {
  value: `[
    {
        "id": 3,
        "type": "script",
        "mime": "application/json",
        "name": "code",
        "bodyData": [91, 123, 34, 105, 100, 34]
    }
]`,
  result: null,
};

/** Takes a record as JSON and writes it into the local backpack. */
export function LocalDataDebugDialog({ onRequestClose }: { onRequestClose: () => void }) {
  const [{ value, result }, setContent] = useState(last);
  // Merges into the module variable and not into the values of this drawing. If the user types
  // while a write is under way, its outcome is added to the new text and doesn't bring back the
  // old one. An outcome that arrives after closing shows at the next opening.
  const change = (changes: Partial<Content>) => {
    last = { ...last, ...changes };
    setContent(last);
  };
  const setResult = (result: Content["result"]) => change({ result });

  const handleOk = async () => {
    // Takes the former outcome away first, so that it can't be mistaken for that of the write now
    // running.
    setResult(null);
    try {
      await writeRecord(value);
      setResult({ tone: "good", text: fixedText("成功：数据已存入，且符合 keyPath 要求！") });
    } catch (error) {
      // The message is shown as it is, because `writeRecord` already puts the failed step into it.
      setResult({ tone: "danger", text: (error as Error).message });
    }
  };

  return (
    <Modal
      className={styles.modalContent}
      contentLabel={fixedText("调试窗口")}
      id="debugWindow"
      onRequestClose={onRequestClose}
    >
      <div className={classNames(textStyles.body, styles.body)}>
        <h2>{fixedText("IndexedDB 调试工具")}</h2>
        <p id="debug-window-help">{fixedText("输入要存入 IndexedDB (PQ_Backpack / backpack) 的数据 (JSON 格式):")}</p>
        <textarea
          aria-labelledby="debug-window-help"
          autoFocus
          className={classNames(textStyles.field, textStyles.code)}
          dir="ltr"
          rows={12}
          spellCheck={false}
          value={value}
          onChange={({ target }) => change({ value: target.value, result: null })}
        />
        {result && <Notice tone={result.tone}>{result.text}</Notice>}
        <div className={promptStyles.buttonRow}>
          <button type="button" onClick={onRequestClose}>
            {fixedText("关闭")}
          </button>
          <button className={promptStyles.okButton} type="button" onClick={handleOk}>
            {fixedText("执行写入")}
          </button>
        </div>
      </div>
    </Modal>
  );
}
