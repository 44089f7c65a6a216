import check from "lucide-static/icons/check.svg?raw";
import { useEffect, useRef } from "react";
import { defineMessages, useIntl } from "react-intl";
import { Input } from "#widgets/fields/index.ts";
import { whiteIcon } from "#widgets/icons/index.ts";
import { Box } from "#widgets/layout/box.tsx";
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

/** Asks for an answer that the project waits for. */
export function QuestionContainer({ isFullScreen, onQuestionAnswered, question }: Props) {
  const intl = useIntl();
  const field = useRef<HTMLInputElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the click on the button for full screen has taken the keys
  useEffect(() => field.current?.focus({ preventScroll: true }), [isFullScreen]);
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
          ref={field}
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
