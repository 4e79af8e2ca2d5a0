import { useState } from 'react';

import { IOSDraftActionBar } from '../../../../ios/forms/IOSDraftActionBar';
import { IOSPublishPreview } from '../../../../ios/publishing/IOSPublishPreview';
import { Notice, Screen } from '../../../../ui/widgets';

export function AuthoringControlsBench() {
  const [pressed, setPressed] = useState('');
  const on = (name: string) => () => setPressed(name);
  return (
    <Screen>
      <Notice>{`pressed: ${pressed}`}</Notice>
      <IOSDraftActionBar
        scopeKey=""
        hasInput
        hasSavedDraft
        onSave={on('save')}
        onRestore={on('restore')}
        onDelete={on('delete')}
        preview={{ onPress: on('preview') }}
        submit={{ title: 'submit', onPress: on('submit') }}
      />
      <IOSPublishPreview
        visible={pressed === 'preview'}
        onClose={on('close')}
        title="title"
        body="**body**"
        destination="destination"
        details={['details']}
        documents={[{ fileName: 'open.pdf' }]}
        protectedContent={{ diamonds: 12, body: 'protected body', documents: [{ fileName: 'paid.pdf' }] }}
        confirmation={{ onConfirm: on('confirm'), busy: false, disabled: false }}
      />
    </Screen>
  );
}
