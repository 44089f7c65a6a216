/*
 * Lays out the sprite list and, beside it in a wrapper of its own, the tile of the stage. It keeps
 * no state: both parts get the same `actions`, and the id of the edited target decides whether the
 * stage counts as selected.
 */
import type { TargetEntry } from "#runtime/model/target.ts";
import { Box } from "#widgets/layout/box.tsx";
import type { SpriteActions } from "../../../containers/sprites/sprite-actions.ts";
import { ConnectedStageSelector } from "../../../containers/sprites/stage-selector.tsx";
import type { StageDisplaySize } from "../../../lib/layout-constants.ts";
import type { HoveredTargetState } from "../../../reducers/hovered-target.ts";
import { SpriteSelector } from "../sprite-selector/sprite-selector.tsx";
import styles from "./target-pane.module.css";

interface Props {
  actions: SpriteActions;
  /**
   * Id of the sprite or stage being edited; the stage's tile is selected when this equals
   * `stage.id`.
   */
  editingTarget?: string | null;
  hoveredTarget: HoveredTargetState;
  raiseSprites: boolean;
  sprites: Record<string, TargetEntry>;
  /**
   * Partial, since there may be no stage yet. Without an id its tile is not drawn but the wrapper
   * stays, and without a count it shows 0.
   */
  stage: Partial<TargetEntry>;
  stageSize: StageDisplaySize;
}

export function TargetPane({ actions, editingTarget, hoveredTarget, raiseSprites, sprites, stage, stageSize }: Props) {
  return (
    <Box className={styles.targetPane}>
      <SpriteSelector
        actions={actions}
        editingTarget={editingTarget}
        hoveredTarget={hoveredTarget}
        raised={raiseSprites}
        sprites={sprites}
        stageSize={stageSize}
      />
      <Box className={styles.stageSelectorWrapper}>
        {stage.id && (
          <ConnectedStageSelector
            actions={actions}
            asset={stage.costume?.asset}
            backdropCount={stage.costumeCount ?? 0}
            id={stage.id}
            selected={stage.id === editingTarget}
          />
        )}
      </Box>
    </Box>
  );
}
