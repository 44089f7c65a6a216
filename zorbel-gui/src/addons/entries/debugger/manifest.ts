/*
 * Describes the add-on to the rest of the program: its texts, settings, script and style. The
 * setting ids are the keys that the debugger's code passes to settings.get, and the two urls are
 * the keys of the resources in index.ts, so renaming one here needs the same change there.
 */
import type { AddonManifest } from "../../manifest.ts";

/**
 * The check with satisfies reports a wrong or missing field but keeps the object's own narrower
 * type, with its literal values where the manifest type calls for them, for those who import it.
 */
export default {
  name: "Debugger",
  description:
    'Adds a new "debugger" window to the editor. Allows for logging into the "Logs" tab of the debugger window using the "log", "warn" and "error" blocks. The "breakpoint" block will pause the project when executed. All running stacks of blocks can be viewed in the "Threads" tab of the debugger window, and when paused the "Step" button can be used to execute the next block. A graph of frames per second and number of clones can be viewed in the "Performance" tab.',
  tags: [],
  enabledByDefault: true,
  editorOnly: true,
  runsOnce: true,
  settings: [
    { id: "log_clear_greenflag", name: "Clear logs on green flag", type: "boolean", default: false, dynamic: true },
    { id: "log_greenflag", name: "Log green flag clicks", type: "boolean", default: false, dynamic: true },
    { id: "log_clone_create", name: "Log clone creation", type: "boolean", default: false, dynamic: true },
    { id: "log_failed_clone_creation", name: "Log when clone limit exceeded", type: "boolean", default: true },
    { id: "log_broadcasts", name: "Log broadcasts", type: "boolean", default: false, dynamic: true },
    { id: "log_max_list_length", name: "Log when max list length exceeded", type: "boolean", default: true },
    { id: "log_invalid_cloud_data", name: "Log invalid cloud variable values", type: "boolean", default: false },
    { id: "fancy_graphs", name: "Animated graphs (may affect performance)", type: "boolean", default: false },
  ],
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "style.css" }],
} satisfies AddonManifest;
