/*
 * Wraps a component so that an error thrown while the tree inside it renders puts a plain report
 * in its place. React passes the error to `getDerivedStateFromError`; the state from there makes
 * `render` list message, stack, address and browser instead of the inner component. Nothing sets
 * the state back, so the report stays as long as this component is mounted.
 */
import { Component, type ComponentType } from "react";
import type { MessageDescriptor } from "react-intl";
import { formatText } from "#gui/lib/format-text.ts";

const STYLE = {
  // Above what add-ons had open beside the editor.
  position: "relative",
  zIndex: 1000,
  boxSizing: "border-box",
  minHeight: "100vh",
  padding: 16,
  background: "white",
  color: "black",
  userSelect: "text",
} as const;

const messages = {
  title: { id: "gui.crashMessage.label", defaultMessage: "Oops! Something went wrong." },
  report: {
    id: "pq.crash.report",
    defaultMessage: "Please report this problem, together with all of the following information.",
    description: "After a crash of the whole window",
  },
} satisfies Record<string, MessageDescriptor>;

/** Outermost of a page: what still fails inside is shown in full, without theme, and in English where texts fail too. */
export function ErrorContainerHOC<Props extends object>(Inner: ComponentType<Props>): ComponentType<Props> {
  return class ErrorContainer extends Component<Props, { error: unknown }> {
    override state = { error: null as unknown };

    static getDerivedStateFromError(error: unknown) {
      // In the state null means that nothing failed, so a thrown null or undefined becomes a text.
      // Otherwise `render` would try the failed tree again.
      return { error: error ?? "Unknown error" };
    }

    override render() {
      const { error } = this.state;
      if (error === null) return <Inner {...this.props} />;
      const details = [
        `Message: ${error}`,
        `Stack: ${(error as Error).stack}`,
        `URL: ${location.href}`,
        `User-Agent: ${navigator.userAgent}`,
      ];
      return (
        <div dir="auto" style={STYLE}>
          <h1>{formatText(messages.title)}</h1>
          <p>{formatText(messages.report)}</p>
          <pre dir="ltr" style={{ whiteSpace: "pre-wrap" }}>
            {details.join("\n\n")}
          </pre>
        </div>
      );
    }
  };
}
