/*
 * Draws the editable list of a refund's evidence and holds no state of its own. Whatever the
 * member does, typing, moving, removing or adding, builds a complete new array and hands it to
 * `onChange`, so the parent's list stays the single source. Array order matters, because it is the
 * order shown and submitted.
 */
import { Button, ButtonRow, Card, Field } from '../../../ui/widgets';
import { CardLine } from '../../orders/CardLine';
import { MAX_EVIDENCE, type RefundEvidence } from '../keyed/refundRequest';

interface EvidenceFieldsProps {
  evidence: RefundEvidence[];
  editable: boolean;
  onChange: (evidence: RefundEvidence[]) => void;
}

export function EvidenceFields({ evidence, editable, onChange }: EvidenceFieldsProps) {
  const without = (place: number) => evidence.filter((_, other) => other !== place);
  // The next list is worked out while rendering, not on press. The key contains the list's length,
  // so adding or removing an entry remounts these buttons.
  const action = (title: string, next: RefundEvidence[], isPossible = true) => (
    <Button
      key={`${title} ${evidence.length}`}
      title={title}
      variant="light"
      disabled={!editable || !isPossible}
      onPress={() => onChange(next)}
    />
  );

  return (
    <>
      <CardLine>退款凭证（HTTPS，按显示顺序提交，最多20项）</CardLine>
      {evidence.map((item, place) => {
        const name = `凭证${place + 1}`;
        const others = without(place);
        // Reinserts the entry at `to` among the others. For B in A, B, C the others are A, C:
        // `putAt(0)` gives B, A, C and `putAt(2)` gives A, C, B. For the first entry, moving up
        // yields -1, which `slice` counts from the end, so the `place > 0` condition must keep
        // that button disabled.
        const putAt = (to: number, changes?: Partial<RefundEvidence>) => [
          ...others.slice(0, to),
          { ...item, ...changes },
          ...others.slice(to),
        ];
        return (
          <Card key={place}>
            <Field
              aria-label={`${name}类型`}
              placeholder={`${name}类型`}
              value={item.type}
              maxLength={100}
              editable={editable}
              onChangeText={(type) => onChange(putAt(place, { type }))}
            />
            <Field
              aria-label={`${name} HTTPS地址`}
              placeholder={`${name} HTTPS地址`}
              value={item.url}
              maxLength={4000}
              autoCapitalize="none"
              editable={editable}
              onChangeText={(url) => onChange(putAt(place, { url }))}
            />
            <ButtonRow>
              {action(`上移${name}`, putAt(place - 1), place > 0)}
              {action(`下移${name}`, putAt(place + 1), place < others.length)}
              {action(`移除${name}`, others)}
            </ButtonRow>
          </Card>
        );
      })}
      {action('添加退款凭证', [...evidence, { type: '', url: '' }], evidence.length < MAX_EVIDENCE)}
    </>
  );
}
