import { useState } from 'react';

import { Button } from '../../../ui/widgets';
import type { BindingEditorProps, BindingLease } from '../../authoring/screen/bindingLease';
import { androidVideoBatchRegistrationEnabled } from '../videoFlags';
import { unpublishedVideoLessons } from '../videoLessons';
import { BatchFormPage } from './BatchFormPage';

/** The host is disabled for as long as the form holds its lease, so only the entry follows `disabled`. */
export function AndroidVideoBatchEditor({ baseline, disabled, begin }: BindingEditorProps) {
  const [lease, setLease] = useState<BindingLease | null>(null);
  const [first] = unpublishedVideoLessons(baseline);
  if (!androidVideoBatchRegistrationEnabled || !first) return null;

  const open = () => {
    const begun = begin(first.id);
    if (begun) setLease(begun);
  };
  return (
    <>
      <Button
        title="批量选择视频并分配课时"
        variant="light"
        disabled={disabled || lease !== null}
        onPress={open}
      />
      {lease && (
        <BatchFormPage
          key={lease.identity}
          lease={lease}
          baseline={baseline}
          onClose={() => setLease(null)}
        />
      )}
    </>
  );
}
