import { memo } from 'react';

import { MAX_ATTACHMENTS } from '../../social/paid/paidAttachments';
import { AndroidEditorButton } from '../../ui/pageChrome';
import { ButtonRow } from '../../ui/widgets';

interface PickButtonsProps {
  /** How many files the post has already. */
  count: number;
  disabled: boolean;
  onPickImages: () => void;
  onPickFile: () => void;
}

export const PickButtons = memo(function PickButtons({
  count,
  disabled,
  onPickImages,
  onPickFile,
}: PickButtonsProps) {
  const picking = { variant: 'light', disabled: disabled || count >= MAX_ATTACHMENTS } as const;
  const share = `（${count}/${MAX_ATTACHMENTS}）`;
  return (
    <ButtonRow>
      <AndroidEditorButton {...picking} title={`选择图片${share}`} onPress={onPickImages} />
      <AndroidEditorButton {...picking} title={`选择附件${share}`} onPress={onPickFile} />
    </ButtonRow>
  );
});
