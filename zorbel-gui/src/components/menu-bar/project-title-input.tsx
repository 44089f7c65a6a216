/*
 * Edits the project's title in a buffered field. The text reaches the store only when the field
 * submits it, and the vm is then told that the project has changed.
 */
import { defineMessages, useIntl } from "react-intl";
import { classNames } from "#widgets/class-names.ts";
import { BufferedInput } from "#widgets/fields/index.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { setProjectTitle } from "../../reducers/project-title.ts";
import styles from "./project-title-input.module.css";

const messages = defineMessages({
  placeholder: {
    id: "gui.gui.projectTitlePlaceholder",
    defaultMessage: "Project title here",
    description: "Shows while the project has no title",
  },
});

export function ProjectTitleInput({ className }: { className?: string }) {
  const { dispatch } = useEditorStore();
  const title = useEditorState((state) => state.zorbelGui.projectTitle);
  const vm = useEditorState((state) => state.zorbelGui.vm);
  const handleSubmit = (newTitle: string) => {
    // Submitting the same title must not count as a change, or the project would be reported as
    // changed without an edit.
    if (newTitle === title) return;
    dispatch(setProjectTitle(newTitle));
    // The title is kept in the store, so the vm has to be told of the change separately.
    vm.runtime.emitProjectChanged();
  };
  return (
    <BufferedInput
      className={classNames(styles.titleField, className)}
      dir="auto"
      maxLength={100}
      placeholder={useIntl().formatMessage(messages.placeholder)}
      tabIndex={0}
      type="text"
      value={title}
      onSubmit={handleSubmit}
    />
  );
}
