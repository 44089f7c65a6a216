import { type ComponentType, useEffect } from "react";
import type { EditorProps } from "#gui/index.ts";
import { useEditorState } from "#gui/lib/store-hooks.ts";
import { CloudProvider } from "./cloud-provider.ts";

/** Joins the project's cloud variables with those of other windows while it has some and the user wants it. */
export function CloudProviderHOC(Inner: ComponentType<EditorProps>): ComponentType<EditorProps> {
  return function Cloud(props) {
    const vm = useEditorState((state) => state.zorbelGui.vm);
    const isOn = useEditorState(({ zorbelGui: { pq } }) => pq.hasCloudVariables && pq.cloud);
    useEffect(() => {
      if (!isOn) return;
      const provider = new CloudProvider((message) => vm.postIOData("cloud", message));
      vm.setCloudProvider(provider);
      return () => {
        provider.requestCloseConnection();
        vm.setCloudProvider(null);
      };
    }, [vm, isOn]);
    return <Inner {...props} />;
  };
}
