import check from "lucide-static/icons/check.svg?raw";
import { type FocusEvent, useEffect, useRef, useSyncExternalStore } from "react";
import { defineMessages, useIntl } from "react-intl";
import { isByPointer } from "#widgets/buttons/first-click.ts";
import { Input } from "#widgets/fields/index.ts";
import { whiteIcon } from "#widgets/icons/index.ts";
import { Box } from "#widgets/layout/box.tsx";
import { layoutHooks } from "../../../lib/editor-hooks/layout.ts";
import { useEditorState } from "../../../lib/store-hooks.ts";
import styles from "./question.module.css";

const messages = defineMessages({
  submit: { id: "gui.question.submit", defaultMessage: "Answer", description: "Button that answers the project" },
});

interface Props {
  isFullScreen: boolean;
  onQuestionAnswered: (answer: string) => void;
  /** Empty when the sprite itself shows the question. */
  question: string;
}

const { stageHidden } = layoutHooks;

/** Above the stage, where people give it another size, pause the project and so on. */
const HEADER = '[class*="stage-header_"]';

/** A click on a button above the stage takes the keys only for that moment. */
function keepWritingAfterClick({ currentTarget, relatedTarget }: FocusEvent<HTMLElement>): void {
  if (!relatedTarget?.closest(HEADER)) return;
  const handleClick = (event: Event) =>
    isByPointer(event as MouseEvent) && currentTarget.focus({ preventScroll: true });
  relatedTarget.addEventListener("click", handleClick, { once: true });
}

/** Asks for an answer that the project waits for. */
export function QuestionContainer({ isFullScreen, onQuestionAnswered, question }: Props) {
  const intl = useIntl();
  const { questions } = useEditorState((state) => state.zorbelGui.vm).runtime;
  const field = useRef<HTMLInputElement>(null);
  const isHidden = useSyncExternalStore(stageHidden.subscribe, stageHidden.get);
  // biome-ignore lint/correctness/useExhaustiveDependencies: both may have taken the keys away
  useEffect(() => field.current?.focus({ preventScroll: true }), [isFullScreen, isHidden]);
  // The field keeps the answer by itself, so that whatever scripts of the page put into it counts too.
  const submit = () => onQuestionAnswered(field.current?.value ?? "");
  return (
    <Box className={styles.questionContainer}>
      {question && (
        <div className={styles.questionLabel} dir="auto">
          {question}
        </div>
      )}
      <div className={styles.questionInput}>
        <Input
          aria-label={question || undefined}
          autoComplete="off"
          defaultValue={questions.draft}
          ref={field}
          onBlur={keepWritingAfterClick}
          onInput={({ currentTarget: { value } }) => {
            questions.draft = value;
          }}
          onKeyDown={(event) => {
            if (event.key === "Enter" && !event.nativeEvent.isComposing) submit();
          }}
        />
        <button
          aria-label={intl.formatMessage(messages.submit)}
          className={styles.questionSubmitButton}
          type="button"
          onClick={submit}
        >
          <img alt="" className={styles.questionSubmitButtonIcon} draggable={false} src={whiteIcon(check)} />
        </button>
      </div>
    </Box>
  );
}
