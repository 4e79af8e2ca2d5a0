import { Text } from 'react-native';

import { Button, Card, Field } from '../../../ui/widgets';
import { useTextStyles } from '../../useTextStyles';
import { registrationStatusLabel } from '../activityLabels';
import type { ActivityRegistration } from '../activityRegistration';
import type { ActivityOperations } from './useActivityOperations';

interface RegistrationCardProps {
  registration: ActivityRegistration;
  operations: ActivityOperations;
}

export function RegistrationCard({ registration, operations }: RegistrationCardProps) {
  const text = useTextStyles();
  const { id, attendeeName, status, checkedInAt } = registration;
  const { list, locked } = operations;
  const disabled = locked || list.loading || list.error !== '';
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
            value={operations.codes[id] ?? ''}
            editable={!disabled}
            onChangeText={(code) => operations.setCode(id, code)}
          />
          <Button
            title={`核销 ${attendeeName}`}
            disabled={disabled}
            onPress={() => operations.checkIn(registration)}
          />
        </>
      )}
    </Card>
  );
}
