import { Component, type ComponentType } from "react";

/**
 * Draws a component anew for one of its properties at most once in a while: a running project changes costumes many
 * times a second. Other changes show at once, and the last value always comes in the end.
 */
export const throttledPropertyHOC =
  (property: string, interval: number) =>
  <Props extends object>(Inner: ComponentType<Props>): ComponentType<Props> =>
    class ThrottledProperty extends Component<Props> {
      private drawnAt = 0;
      private drawnValue: unknown;
      private timer: ReturnType<typeof setTimeout> | undefined;

      override shouldComponentUpdate(next: Readonly<Props>): boolean {
        const now: Record<string, unknown> = { ...this.props };
        const then: Record<string, unknown> = { ...next };
        const names = new Set([...Object.keys(now), ...Object.keys(then)]);
        names.delete(property);
        for (const name of names) if (now[name] !== then[name]) return true;
        if (then[property] === this.drawnValue) return false;
        const rest = this.drawnAt + interval - performance.now();
        if (rest < 0) return true;
        this.timer ??= setTimeout(() => {
          this.timer = undefined;
          if ((this.props as Record<string, unknown>)[property] !== this.drawnValue) this.forceUpdate();
        }, rest);
        return false;
      }

      override componentWillUnmount() {
        clearTimeout(this.timer);
      }

      override render() {
        this.drawnAt = performance.now();
        this.drawnValue = (this.props as Record<string, unknown>)[property];
        return <Inner {...this.props} />;
      }
    };
