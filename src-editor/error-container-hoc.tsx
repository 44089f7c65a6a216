import { Component, type ComponentType } from "react";

const STYLE = { minHeight: "100vh", padding: 16, background: "white", color: "black", userSelect: "text" } as const;

/** Outermost of a page: what still fails inside is shown in full, without store, theme or texts. */
export function ErrorContainerHOC<Props extends object>(Inner: ComponentType<Props>): ComponentType<Props> {
  return class ErrorContainer extends Component<Props, { error: unknown }> {
    override state = { error: null as unknown };

    static getDerivedStateFromError(error: unknown) {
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
        <div style={STYLE}>
          <h1>Something went wrong in the desktop interface</h1>
          <p>Please report this problem, together with all of the following information.</p>
          <pre style={{ whiteSpace: "pre-wrap" }}>{details.join("\n\n")}</pre>
        </div>
      );
    }
  };
}
