import type { ComponentType } from "react";
import type { VirtualMachine } from "#runtime/vm.ts";
import { ErrorBoundary } from "./error-boundary.tsx";

/** Puts an error boundary around a component. `action` names the area in the log. */
export const ErrorBoundaryHOC =
  (action: string) =>
  <Props extends object>(Inner: ComponentType<Props>): ComponentType<Props> =>
    function Guarded(props) {
      return (
        <ErrorBoundary action={action} vm={(props as { vm?: VirtualMachine }).vm}>
          <Inner {...props} />
        </ErrorBoundary>
      );
    };
