import { View } from 'react-native';

import { AndroidAuthoringField, AndroidEditorButton } from '../../../ui/pageChrome';
import { Card, SectionTitle } from '../../../ui/widgets';
import { type DraftTicket, MAX_TICKETS } from './activityDraft';
import { formStyles } from './formStyles';

interface TicketFieldsProps {
  tickets: DraftTicket[];
  editable: boolean;
  pricesEditable: boolean;
  creation: boolean;
  onChange: (tickets: DraftTicket[]) => void;
}

export function TicketFields({ tickets, editable, pricesEditable, creation, onChange }: TicketFieldsProps) {
  const added = creation
    ? { name: `票种 ${tickets.length + 1}`, price: '0', capacity: '30' }
    : { name: '', price: '0.00', capacity: '1' };

  function ticketCard(ticket: DraftTicket, index: number) {
    const name = `票种${index + 1}`;
    const others = tickets.filter((_, at) => at !== index);
    const change = (part: Partial<DraftTicket>) =>
      onChange(tickets.map((other, at) => (at === index ? { ...ticket, ...part } : other)));
    const naming = (short: string, numbered: string) =>
      creation && index === 0 ? { label: short, placeholder: short } : { label: numbered };
    return (
      <Card key={index} style={formStyles.stack}>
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
            onPress={() => onChange([...others.slice(0, index - 1), ticket, ...others.slice(index - 1)])}
          />
          <AndroidEditorButton
            title={`删除${name}`}
            variant="light"
            disabled={!editable || others.length === 0}
            onPress={() => onChange(others)}
          />
        </View>
      </Card>
    );
  }

  return (
    <View>
      <SectionTitle>票种与名额</SectionTitle>
      {tickets.map(ticketCard)}
      <AndroidEditorButton
        title="添加票种"
        variant="light"
        disabled={!editable || tickets.length >= MAX_TICKETS}
        onPress={() => onChange([...tickets, added])}
      />
    </View>
  );
}
