/*
 * Holds the verification gate's value and lets it be emptied or the gate be disabled. "spend"
 * works only while there is a value, and clearing it puts the gate back to unverified input.
 */
import { useState } from 'react';

import { IOSHumanVerificationGate } from '../../../../ios/auth/IOSHumanVerificationGate';
import { Button, Checkbox, Screen } from '../../../../ui/widgets';

export function VerificationBench() {
  const [value, setValue] = useState('');
  const [disabled, setDisabled] = useState(false);
  return (
    <Screen>
      <IOSHumanVerificationGate value={value} onChange={setValue} purpose="sms_login" disabled={disabled} />
      <Checkbox label="disabled" checked={disabled} onChange={setDisabled} />
      <Button title="spend" variant="light" disabled={!value} onPress={() => setValue('')} />
    </Screen>
  );
}
