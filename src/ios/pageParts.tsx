import { isConfirmed } from '../core/isConfirmed';
import { Notice, Outcome, Screen, SpacedButton } from '../ui/widgets';
import type { ButtonProps } from '../ui/widgets/Button';

/** A page of nothing but one sentence. */
export function NoticePage({ children }: { children: string }) {
  return (
    <Screen>
      <Notice>{children}</Notice>
    </Screen>
  );
}

/** What a step has changed shows below, beside its button. */
export function MessageLine({ message, failed }: { message: string; failed: boolean }) {
  if (message === '') return null;
  return <Outcome inPlace={!failed}>{message}</Outcome>;
}

interface StepButtonProps extends Omit<ButtonProps, 'onPress'> {
  onPress: () => Promise<void> | void;
}

/** A light button, unless told otherwise, for a step that shows its own outcome. */
export function StepButton({ onPress, ...button }: StepButtonProps) {
  return <SpacedButton variant="light" {...button} onPress={() => void onPress()} />;
}

export const wantsToLeave = (title: string, message: string): Promise<boolean> =>
  isConfirmed(title, message, { text: '离开' }, '继续准备');
