/*
 * Draws the up, down and remove buttons that chapters and lessons share. It decides when a button
 * is disabled, while the card that uses it decides what a press changes.
 */
import { Button, ButtonRow } from '../../../ui/widgets';
import type { EditEntry, TypeEntry } from './editEntry';
import type { Step } from './outlineChanges';

/** Where a chapter or a lesson stands among its neighbours, and what may be done with it. */
export interface OutlinePlace {
  at: number;
  /**
   * Also the key of the remove button. When one of 5 entries goes, the next one slides into its
   * position, and the key changing from 5 to 4 mounts a fresh button there instead of reusing the
   * one just pressed.
   */
  count: number;
  /**
   * Blocks removal here. Moves go by the two flags below, which already take account of published
   * neighbours.
   */
  published: boolean;
  movesUp: boolean;
  movesDown: boolean;
  disabled: boolean;
  edit: EditEntry;
  type: TypeEntry;
}

interface PlaceButtonsProps {
  name: string;
  place: OutlinePlace;
  onMove: (step: Step) => void;
  onRemove: () => void;
}

export function PlaceButtons({ name, place, onMove, onRemove }: PlaceButtonsProps) {
  const { count, disabled, published, movesUp, movesDown } = place;
  return (
    <ButtonRow>
      <Button
        title={`上移${name}`}
        variant="light"
        disabled={disabled || !movesUp}
        onPress={() => onMove(-1)}
      />
      <Button
        title={`下移${name}`}
        variant="light"
        disabled={disabled || !movesDown}
        onPress={() => onMove(1)}
      />
      <Button
        key={count}
        title={`移除${name}`}
        variant="light"
        disabled={disabled || published}
        onPress={onRemove}
      />
    </ButtonRow>
  );
}
