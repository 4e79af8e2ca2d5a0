import { Text } from 'react-native';

import { Field } from '../../ui/widgets';
import type { FieldProps } from '../../ui/widgets/Field';
import { useTextStyles } from '../useTextStyles';

export function LabelledField({ label, ...field }: FieldProps & { label: string }) {
  return (
    <>
      <Text style={[useTextStyles().footnote, around]}>{label}</Text>
      <Field aria-label={label} placeholder={label} {...field} />
    </>
  );
}

const around = { marginTop: 4, marginBottom: 4 };
