/*
 * Edits one ticket type of the draft, with the text inputs built from a table. Input goes through
 * `change`, which swaps the entry at `index` in the latest ticket list and gives the result to
 * `edit`.
 */
import { memo } from 'react';
import { Text, View } from 'react-native';

import { changedAt } from '../../../../core/lists';
import { Card, Field } from '../../../../ui/widgets';
import { LightButton } from '../../../forms/LightButton';
import { useTextStyles } from '../../../useTextStyles';
import type { DraftTicket } from '../activityDraft';
import type { EditDraft } from '../session/editorActions';

/**
 * The third entry only selects the keyboard and does not check the text. A capacity typed as '007'
 * stays that way in the draft and becomes 7 in the payload.
 */
const FIELDS = [
  ['name', '票种名称', 'default'],
  ['price', '票价（元）', 'decimal-pad'],
  ['capacity', '票种名额', 'number-pad'],
] as const;

interface TicketCardProps {
  ticket: DraftTicket;
  index: number;
  /**
   * Disables deletion of the last ticket, since a payload without tickets is refused.
   */
  isOnly: boolean;
  locked: boolean;
  edit: EditDraft;
}

export const TicketCard = memo(function TicketCard({ ticket, index, isOnly, locked, edit }: TicketCardProps) {
  const styles = useTextStyles();
  // Takes null to remove the ticket and a partial ticket to merge into it.
  const change = (next: Partial<DraftTicket> | null) =>
    edit(({ tickets }) => ({ tickets: changedAt(tickets, index, next) }));
  return (
    <Card>
      {FIELDS.map(([name, label, keyboardType]) => (
        <View key={name}>
          <Text style={styles.footnote}>{label}</Text>
          <Field
            aria-label={`${label} ${index + 1}`}
            placeholder={label}
            keyboardType={keyboardType}
            value={ticket[name]}
            editable={!locked}
            onChangeText={(text) => change({ [name]: text })}
          />
        </View>
      ))}
      <LightButton title={`删除票种 ${index + 1}`} disabled={locked || isOnly} onPress={() => change(null)} />
    </Card>
  );
});
