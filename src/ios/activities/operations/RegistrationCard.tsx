import { memo } from 'react';
import { Text } from 'react-native';

import { Button, Card, Field } from '../../../ui/widgets';
import { useTextStyles } from '../../useTextStyles';
import { registrationStatusLabel } from '../activityLabels';
import type { ActivityRegistration } from '../activityRegistration';

interface RegistrationCardProps {
  registration: ActivityRegistration;
  code: string;
  disabled: boolean;
  setCode: (registrationId: string, code: string) => void;
  checkIn: (registration: ActivityRegistration) => void;
}

export const RegistrationCard = memo(function RegistrationCard({
  registration,
  code,
  disabled,
  setCode,
  checkIn,
}: RegistrationCardProps) {
  const text = useTextStyles();
  const { id, attendeeName, status, checkedInAt } = registration;
  return (
    <Card>
      <Text style={text.headline}>
        {attendeeName} · {registration.attendeePhoneMasked}
      </Text>
      <Text style={text.footnote}>
        {registrationStatusLabel[status]} · {checkedInAt ? `签到时间 ${checkedInAt}` : '未签到'}
      </Text>
      {status === 'confirmed' && (
        <>
          <Field
            aria-label={`签到码 ${attendeeName}`}
            placeholder="签到码或完整签到凭证"
            autoCapitalize="none"
            autoCorrect={false}
            value={code}
            editable={!disabled}
            onChangeText={(typed) => setCode(id, typed)}
          />
          <Button title={`核销 ${attendeeName}`} disabled={disabled} onPress={() => checkIn(registration)} />
        </>
      )}
    </Card>
  );
});
