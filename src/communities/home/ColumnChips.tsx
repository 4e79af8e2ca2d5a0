import { useAndroidGestureExclusion } from '../../navigation/gestureExclusion';
import { ChoiceRow } from '../../ui/widgets';

export const ALL_COLUMNS = '全部';

export interface ColumnChipsProps {
  columns: readonly string[];
  selected: string;
  onSelect: (column: string) => void;
}

/** The columns of a community's posts to choose from. */
export function ColumnChips({ columns, selected, onSelect }: ColumnChipsProps) {
  const excludeGesture = useAndroidGestureExclusion();
  const choices = [...new Set([ALL_COLUMNS, ...columns])].map((column) => ({ value: column, label: column }));
  return (
    <ChoiceRow
      layout="scrollingChips"
      role="button"
      choices={choices}
      selected={selected}
      onSelect={onSelect}
      onTouchStart={excludeGesture}
    />
  );
}
