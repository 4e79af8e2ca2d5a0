import { memo } from 'react';
import { View } from 'react-native';

import { changedAt, moveItem } from '../../../../core/lists';
import { useSteadyCallback } from '../../../../navigation/useSteadyCallback';
import { AndroidAuthoringField, AndroidEditorButton } from '../../../../ui/pageChrome';
import { Card, SectionTitle } from '../../../../ui/widgets';
import { formStyles } from '../../formStyles';
import { type DraftTicket, MAX_TICKETS } from '../activityDraft';

interface TicketFieldsProps {
  tickets: DraftTicket[];
  editable: boolean;
  pricesEditable: boolean;
  creation: boolean;
  onChange: (tickets: DraftTicket[]) => void;
}

type Edit = (tickets: DraftTicket[]) => DraftTicket[];

export function TicketFields({ tickets, onChange, ...form }: TicketFieldsProps) {
  const edit = useSteadyCallback((changed: Edit) => onChange(changed(tickets)));
  const added = form.creation
    ? { name: `票种 ${tickets.length + 1}`, price: '0', capacity: '30' }
    : { name: '', price: '0.00', capacity: '1' };
  return (
    <View>
      <SectionTitle>票种与名额</SectionTitle>
      {tickets.map((ticket, index) => (
        <TicketCard key={index} {...form} {...{ ticket, index, edit }} count={tickets.length} />
      ))}
      <AndroidEditorButton
        title="添加票种"
        variant="light"
        disabled={!form.editable || tickets.length >= MAX_TICKETS}
        onPress={() => onChange([...tickets, added])}
      />
    </View>
  );
}

interface TicketCardProps extends Omit<TicketFieldsProps, 'tickets' | 'onChange'> {
  ticket: DraftTicket;
  index: number;
  count: number;
  edit: (changed: Edit) => void;
}

/** It isn't drawn again for a key that is pressed elsewhere in the form. */
const TicketCard = memo(function TicketCard(props: TicketCardProps) {
  const { ticket, index, count, editable, pricesEditable, creation, edit } = props;
  const name = `票种${index + 1}`;
  const change = (part: Partial<DraftTicket> | null) => edit((all) => changedAt(all, index, part));
  const naming = (short: string, numbered: string) =>
    creation && index === 0 ? { label: short, placeholder: short } : { label: numbered };
  return (
    <Card style={formStyles.stack}>
      <AndroidAuthoringField
        label={`${name}名称`}
        value={ticket.name}
        maxLength={80}
        editable={editable}
        onChangeText={(text) => change({ name: text })}
      />
      <AndroidAuthoringField
        {...naming('票价（元）', `${name}价格（元）`)}
        value={ticket.price}
        keyboardType="decimal-pad"
        editable={editable && pricesEditable}
        onChangeText={(price) => change({ price })}
      />
      <AndroidAuthoringField
        {...naming('名额', `${name}名额`)}
        value={ticket.capacity}
        keyboardType="number-pad"
        editable={editable}
        onChangeText={(capacity) => change({ capacity })}
      />
      <View style={formStyles.buttons}>
        <AndroidEditorButton
          title={`上移${name}`}
          variant="light"
          disabled={!editable || index === 0}
          onPress={() => edit((all) => moveItem(all, index, -1))}
        />
        <AndroidEditorButton
          key={count}
          title={`删除${name}`}
          variant="light"
          disabled={!editable || count === 1}
          onPress={() => change(null)}
        />
      </View>
    </Card>
  );
});
