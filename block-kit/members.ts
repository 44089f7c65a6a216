/**
 * Everything that puts members on `Kit`. Only through this list do other packages see them, since the
 * declarations of a module keep no other import that merely adds to an interface.
 */
import "./blocks/block-svg.ts";
import "./blocks/menus.ts";
import "./comments/comment.ts";
import "./comments/index.ts";
import "./drag/clipboard.ts";
import "./drag/gesture.ts";
import "./drag/keys.ts";
import "./events.ts";
import "./fields/field-angle.ts";
import "./fields/field-colour-slider.ts";
import "./fields/field-dropdown.ts";
import "./fields/field-matrix.ts";
import "./fields/field-note.ts";
import "./fields/field-number.ts";
import "./fields/field-text-input-removable.ts";
import "./fields/field-text-input.ts";
import "./fields/field-variable.ts";
import "./fields/field-vertical-separator.ts";
import "./fields/install.ts";
import "./kit.ts";
import "./menus/context-menu.ts";
import "./menus/overlays.ts";
import "./messages/index.ts";
import "./prepare.ts";
import "./procedures/edit.ts";
import "./toolbox/category-menu.ts";
import "./toolbox/data-category.ts";
import "./toolbox/palette.ts";
import "./toolbox/toolbox.ts";
import "./variables.ts";
import "./workspace/culling.ts";
import "./workspace/inject.ts";
import "./workspace/main-workspace.ts";
import "./workspace/members.ts";
import "./workspace/performance.ts";
import "./workspace/report-value.ts";
import "./xml.ts";
