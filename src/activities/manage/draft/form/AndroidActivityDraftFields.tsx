import { memo, type ReactNode } from 'react';
import { View } from 'react-native';

import { useSteadyCallback } from '../../../../navigation/useSteadyCallback';
import { AndroidLocalDateTimeField } from '../../../../ui/DateTimeField';
import { AndroidAuthoringField, AndroidEditorButton } from '../../../../ui/pageChrome';
import { formStyles } from '../../formStyles';
import type { ActivityDraft } from '../activityDraft';
import { QuestionFields } from './QuestionFields';
import { TickedButtons } from './TickedButtons';
import { TicketFields } from './TicketFields';

export interface AndroidActivityDraftFieldsProps {
  draft: ActivityDraft;
  editable: boolean;
  /** A change closes an open date picker. */
  scopeKey: string;
  onChange: (change: Partial<ActivityDraft>) => void;
  /** The form of a new activity, which has hints and other labels. */
  creation?: boolean;
  pricesEditable?: boolean;
  /** Stands in place of the field for the poster's address. */
  posterControl?: ReactNode;
}

const MODE_LABELS = { offline: '线下活动', online: '线上活动' };
const NEW_PLACE = {
  offline: { label: '活动地点', placeholder: '城市、地址与会场' },
  online: { label: '线上入口说明', placeholder: '直播平台或入会方式' },
};
const TIMES = [
  ['startsAt', '开始时间'],
  ['endsAt', '结束时间'],
  ['registrationEndsAt', '报名截止时间'],
] as const;

/** The form of an activity. It keeps nothing: its owner merges each change into the draft. */
export function AndroidActivityDraftFields(props: AndroidActivityDraftFieldsProps) {
  const { draft, editable, scopeKey, creation = false, pricesEditable = true } = props;
  const { startsAt, endsAt, registrationEndsAt } = draft;
  const onChange = useSteadyCallback(props.onChange);
  const naming = (forNew: string, label: string) =>
    creation ? { label: forNew, placeholder: forNew } : { label };
  return (
    <View style={formStyles.stack}>
      <AndroidAuthoringField
        {...naming('活动主题', '活动名称')}
        value={draft.title}
        maxLength={160}
        editable={editable}
        onChangeText={(title) => onChange({ title })}
      />
      <AndroidAuthoringField
        {...naming('活动介绍与参与价值', '活动介绍')}
        value={draft.description}
        maxLength={10_000}
        multiline
        editable={editable}
        onChangeText={(description) => onChange({ description })}
      />
      {props.posterControl ?? (
        <AndroidAuthoringField
          label="海报 HTTPS 地址"
          value={draft.posterUrl}
          autoCapitalize="none"
          editable={editable}
          onChangeText={(posterUrl) => onChange({ posterUrl })}
        />
      )}
      <TickedButtons
        labels={MODE_LABELS}
        selected={draft.mode}
        disabled={!editable}
        onSelect={(mode) => onChange({ mode })}
      />
      <AndroidAuthoringField
        {...(creation ? NEW_PLACE[draft.mode] : { label: '活动地点或参加方式' })}
        value={draft.location}
        maxLength={500}
        editable={editable}
        onChangeText={(location) => onChange({ location })}
      />
      <TimeFields {...{ startsAt, endsAt, registrationEndsAt, editable, scopeKey, onChange }} />
      <AndroidEditorButton
        title={draft.waitlistEnabled ? '候补：开启' : '候补：关闭'}
        variant="light"
        disabled={!editable}
        onPress={() => onChange({ waitlistEnabled: !draft.waitlistEnabled })}
      />
      <TicketFields
        tickets={draft.tickets}
        editable={editable}
        pricesEditable={pricesEditable}
        creation={creation}
        onChange={(tickets) => onChange({ tickets })}
      />
      <QuestionFields
        fields={draft.registrationFields}
        editable={editable}
        creation={creation}
        onChange={(registrationFields) => onChange({ registrationFields })}
      />
    </View>
  );
}

type TimeFieldsProps = Pick<AndroidActivityDraftFieldsProps, 'editable' | 'scopeKey' | 'onChange'> &
  Pick<ActivityDraft, (typeof TIMES)[number][0]>;

const TimeFields = memo(function TimeFields({ editable, scopeKey, onChange, ...times }: TimeFieldsProps) {
  return TIMES.map(([name, label]) => (
    <AndroidLocalDateTimeField
      key={name}
      label={label}
      value={times[name]}
      scopeKey={scopeKey}
      disabled={!editable}
      onChange={(time) => onChange({ [name]: time })}
    />
  ));
});
