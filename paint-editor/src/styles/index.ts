// The sheets enter the page in this order, and where two of them style one element, the later one wins.

import "../components/canvas/paper-canvas.module.css";
import "../components/canvas/scrollable-canvas.module.css";
import "../components/widgets/button.module.css";
import "../components/tool-palette/tool-select-base.module.css";
import "../components/widgets/button-group.module.css";
import "../components/colors/color-button.module.css";
import "../components/colors/slider.module.css";
import "../components/widgets/labeled-icon-button.module.css";
import "../components/colors/color-picker.module.css";
import "../components/widgets/input.module.css";
import "../components/colors/pq-color-readout.module.css";
import "../components/widgets/input-group.module.css";
import "../components/widgets/label.module.css";
import "../components/canvas/loupe.module.css";
import "../components/widgets/dropdown.module.css";
import "../components/fixed-tools/fixed-tools.module.css";
import "../components/mode-tools/font-dropdown.module.css";
import "../components/mode-tools/mode-tools.module.css";
import "../components/paint-editor.module.css";
