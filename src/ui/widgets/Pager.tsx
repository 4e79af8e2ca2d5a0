import { Button } from './Button';
import { ButtonRow } from './ButtonRow';

interface PagerProps {
  /** What the list holds, where its buttons name it: "上一页活动". */
  name?: string;
  hasPrevious: boolean;
  hasNext: boolean;
  disabled?: boolean;
  onPrevious: () => void;
  onNext: () => void;
}

/** The two buttons that turn a list's pages. One that leads nowhere stays in its place, disabled. */
export function Pager({ name = '', hasPrevious, hasNext, disabled = false, onPrevious, onNext }: PagerProps) {
  return (
    <ButtonRow>
      <Button
        title={`上一页${name}`}
        variant="light"
        disabled={disabled || !hasPrevious}
        onPress={onPrevious}
      />
      <Button title={`下一页${name}`} variant="light" disabled={disabled || !hasNext} onPress={onNext} />
    </ButtonRow>
  );
}
