/*
 * Shows the inputs of a refund decision: approve or reject, the amount and the reason. It keeps no
 * state; a change is reported as just the member that changed, so the parent has to merge it into
 * `input`. Choosing to reject hides the amount but doesn't clear it, and approving again shows it
 * as it was. `locked` turns off both choices and both fields.
 */
import { StyleSheet, View } from 'react-native';

import { Button, ButtonRow, Field } from '../../../ui/widgets';
import type { DecisionInput } from './refundDecision';

interface DecisionFieldsProps {
  input: DecisionInput;
  locked: boolean;
  /**
   * Taken as true when left out. With false the amount isn't asked for even on approval, while the
   * reason stays.
   */
  hasUnits?: boolean;
  onChange: (changes: Partial<DecisionInput>) => void;
}

export function DecisionFields({ input, locked, hasUnits = true, onChange }: DecisionFieldsProps) {
  const choice = (decision: DecisionInput['decision'], title: string) => (
    <Button
      title={title}
      variant={input.decision === decision ? 'gold' : 'light'}
      disabled={locked}
      onPress={() => onChange({ decision })}
    />
  );
  return (
    <>
      <View style={styles.choices}>
        <ButtonRow>
          {choice('approve', '同意所填金额')}
          {choice('reject', '拒绝申请')}
        </ButtonRow>
      </View>
      {input.decision === 'approve' && hasUnits && (
        <Field
          aria-label="批准退款金额"
          placeholder="批准退款金额（元）"
          keyboardType="decimal-pad"
          maxLength={30}
          editable={!locked}
          value={input.amount}
          onChangeText={(amount) => onChange({ amount })}
        />
      )}
      <Field
        aria-label="退款审核理由"
        placeholder="请填写审核依据"
        multiline
        maxLength={2000}
        editable={!locked}
        value={input.reason}
        onChangeText={(reason) => onChange({ reason })}
      />
    </>
  );
}

const styles = StyleSheet.create({ choices: { marginBottom: 12 } });
