import { Component, type ComponentType } from "react";

/**
 * Draws a component anew for one of its properties at most once in a while: a running project changes costumes many
 * times a second. Other changes show at once. Nothing is drawn later on its own; the next change brings it.
 */
export const throttledPropertyHOC =
  (property: string, interval: number) =>
  <Props extends object>(Inner: ComponentType<Props>): ComponentType<Props> =>
    class ThrottledProperty extends Component<Props> {
      private drawnAt = 0;
      private drawnValue: unknown;

      override shouldComponentUpdate(next: Readonly<Props>): boolean {
        const now: Record<string, unknown> = { ...this.props };
        const then: Record<string, unknown> = { ...next };
        const names = new Set([...Object.keys(now), ...Object.keys(then)]);
        names.delete(property);
        for (const name of names) if (now[name] !== then[name]) return true;
        return then[property] !== this.drawnValue && performance.now() - this.drawnAt > interval;
      }

      override render() {
        this.drawnAt = performance.now();
        this.drawnValue = (this.props as Record<string, unknown>)[property];
        return <Inner {...this.props} />;
      }
    };
