/**
 * How the stage and what lies on it look. The page that a project is packaged into adds its own colours. The stage is only
 * hidden beyond its edge where a browser cannot clip it: typing into a list that hangs over would scroll it aside there.
 */
export const styles = `
.sc-root { position: absolute; inset: 0; display: flex; flex-direction: column; align-items: center; justify-content: center; }
.sc-controls { display: flex; justify-content: space-between; height: 48px; box-sizing: border-box; }
.sc-controls[hidden] { display: none; }
.sc-controls > div { display: flex; gap: 0.25rem; }
.sc-controls > div:last-child { margin-inline-start: auto; }
.sc-stage { position: relative; overflow: hidden; overflow: clip; background: white; }
.sc-canvas { display: block; width: 100%; height: 100%; touch-action: none; }
.sc-canvas:focus { outline: none; }
.sc-overlay { position: absolute; top: 0; left: 0; transform-origin: 0 0; pointer-events: none; }
.sc-overlay > * { pointer-events: none; }
.sc-monitor-root { position: absolute; box-sizing: border-box; width: max-content; padding: 3px; border: 1px solid #c3cad8; border-radius: 4px; background: #f4f6fb; color: #434a5e; font: 12px/1.25 sans-serif; -webkit-user-select: none; user-select: none; pointer-events: auto; }
.sc-monitor-root * { box-sizing: border-box; unicode-bidi: plaintext; }
.sc-monitor-default, .sc-monitor-large { max-width: calc(100% - 10px); }
.sc-monitor-row { display: flex; align-items: center; }
.sc-monitor-label { margin: -5px 3px; padding: 5px 2px; overflow: hidden; font-weight: bold; text-overflow: ellipsis; white-space: pre; }
.sc-monitor-value { flex-shrink: 1000000; min-width: 40px; max-width: 420px; min-height: 19px; margin: 0 2px; padding: 2px 5px; border-radius: 4px; background: #0fbd8c; color: white; text-align: center; overflow-wrap: anywhere; white-space: pre-wrap; }
[data-opcode^="motion_"] .sc-monitor-value { background: #4c97ff; }
[data-opcode^="looks_"] .sc-monitor-value { background: #96f; }
[data-opcode^="sound_"] .sc-monitor-value { background: #cf63cf; }
[data-opcode^="sensing_"] .sc-monitor-value { background: #5cb1d6; }
[data-opcode^="data_"] .sc-monitor-value { background: #ff8c1a; }
.sc-monitor-large { padding: 0; border: none; background: none; }
.sc-monitor-large .sc-monitor-value { min-width: 48px; min-height: 24px; margin: 0; padding: 2px 10px; font-size: 18px; }
.sc-monitor-range { display: block; width: calc(100% - 8px); min-width: 100px; height: 16px; margin: 3px 4px 1px; accent-color: #4a7bd8; cursor: pointer; touch-action: none; }
.sc-monitor-list { display: flex; flex-direction: column; overflow: hidden; padding: 0; }
.sc-monitor-list-header, .sc-monitor-list-footer { flex-shrink: 0; height: 20px; background: white; line-height: 18px; text-align: center; }
.sc-monitor-list-header { padding: 0 4px; overflow: hidden; border-bottom: 1px solid #c3cad8; font-weight: bold; text-overflow: ellipsis; white-space: pre; }
.sc-monitor-list-footer { display: flex; border-top: 1px solid #c3cad8; }
.sc-monitor-list-length { flex-grow: 1; }
.sc-monitor-list-add { position: relative; width: 20px; margin-inline-end: -20px; padding: 0; border: none; background: none; color: inherit; font: bold 14px/18px sans-serif; cursor: pointer; }
.sc-monitor-list-scroller { flex-grow: 1; overflow: hidden auto; touch-action: pan-y; }
.sc-monitor-list-scroller::-webkit-scrollbar { width: 8px; }
.sc-monitor-list-scroller::-webkit-scrollbar-thumb { border: 2px solid #f4f6fb; border-radius: 4px; background-color: #a3abbd; }
.sc-monitor-list-rows { position: relative; text-align: center; }
.sc-monitor-list-rows::before { content: attr(data-empty); line-height: 25px; }
.sc-monitor-list-row { position: absolute; display: flex; align-items: center; width: 100%; height: 24px; padding: 0 2px; }
.sc-monitor-row-index { flex-shrink: 0; width: var(--sc-index); margin: 0 4px 0 3px; font-weight: bold; font-variant-numeric: tabular-nums; }
.sc-monitor-row-value-outer { flex-grow: 1; min-width: 40px; height: 22px; padding: 0 5px; overflow: hidden; border: 1px solid rgb(0 0 0 / 15%); border-radius: 4px; background: #ff661a; color: white; line-height: 20px; text-align: start; text-overflow: ellipsis; white-space: pre; }
.sc-monitor-row-field { display: flex; height: 100%; }
.sc-monitor-row-input { flex-grow: 1; min-width: 0; height: 100%; padding: 0; border: none; outline: none; background: none; color: inherit; font: inherit; }
.sc-monitor-row-remove { flex-shrink: 0; margin-inline-end: -2px; cursor: pointer; }
.sc-question { position: absolute; bottom: 6px; left: 6px; right: 6px; display: flex; flex-direction: column; max-height: calc(100% - 12px); box-sizing: border-box; padding: 12px; border: 2px solid #c3cad8; border-radius: 8px; background: white; color: #434a5e; font: 12px sans-serif; pointer-events: auto; }
.sc-question[hidden] { display: none; }
.sc-question-text { min-height: 14px; margin-bottom: 8px; overflow-y: auto; font-weight: bold; overflow-wrap: anywhere; white-space: pre-wrap; unicode-bidi: plaintext; }
.sc-question-row { position: relative; flex-shrink: 0; }
.sc-question-input { width: 100%; box-sizing: border-box; height: 32px; padding: 0 40px 0 12px; border: 1px solid #c3cad8; border-radius: 16px; outline: none; font: 14px sans-serif; unicode-bidi: plaintext; }
.sc-question-input:focus { border-color: var(--sc-accent); box-shadow: 0 0 0 3px var(--sc-accent-glow); }
.sc-question-button { position: absolute; top: 4px; right: 4px; width: 24px; height: 24px; padding: 0; border: none; border-radius: 50%; background: var(--sc-accent); color: white; cursor: pointer; }
`;
