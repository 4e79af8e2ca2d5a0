/*
 * Renders the form for an activity draft and turns input into changes of that draft. No form value
 * is held here: values come from the editor's state, and inputs give `edit` a function that
 * receives the latest draft and returns only the fields to replace. Ticket and question cards
 * receive the same `edit` with their index, so they write back into the lists of the same draft.
 * `locked` disables the controls, and `edit` refuses changes on a locked form as well.
 */
import { MAX_FIELDS, MAX_TICKETS } from '../../../../activities/manage/draft/activityDraft';
import { serverNow } from '../../../../core/serverClock';
import { IOSDateTimeField } from '../../../../ui/ios/IOSDateTimeField';
import { Card, Field, Notice, SectionTitle } from '../../../../ui/widgets';
import { LightButton } from '../../../forms/LightButton';
import type { ActivityEditor } from '../useActivityEditor';
import { QuestionCard } from './QuestionCard';
import { TicketCard } from './TicketCard';

/**
 * Each name is a key of the draft, so `draft[name]` and the computed `[name]: text` address the
 * same field. `as const` keeps the names literal, which the lookup in the draft needs to
 * type-check.
 */
const TEXTS = [
  ['title', '活动名称'],
  ['description', '活动介绍'],
  ['location', '活动地点或参与方式'],
  ['posterUrl', '海报图片链接'],
] as const;

const TIMES = [
  ['startsAt', '活动开始时间'],
  ['endsAt', '活动结束时间'],
  ['registrationEndsAt', '报名截止时间'],
] as const;

export function ActivityFields({ editor, scopeKey }: { editor: ActivityEditor; scopeKey: string }) {
  const { state, store, locked } = editor;
  const { edit, uploadPoster } = editor.actions;
  const { draft } = state;

  const addTicket = () =>
    edit(({ tickets }) => {
      // The keys come from the latest draft, which may hold tickets restored from an earlier
      // session whose keys follow the same pattern.
      const taken = tickets.map(({ key }) => key);
      let key: string;
      // Asks for numbers until one gives an unused key. If the list holds `ticket-4` and the store
      // returns 4, the loop goes round again. Two tickets with one key would clash as React keys
      // in the list below.
      do key = `ticket-${store.nextKeyNumber()}`;
      while (taken.includes(key));
      // Price and capacity stay text as typed and become numbers only in the payload, so '0' and
      // '30' must be strings here.
      return { tickets: [...tickets, { key, name: '新票种', price: '0', capacity: '30' }] };
    });

  const addQuestion = () =>
    edit(({ registrationFields }) => {
      // The counter keeps two questions apart even when both are added at the same clock reading.
      const key = `field_${serverNow()}_${store.nextKeyNumber()}`;
      return {
        registrationFields: [
          ...registrationFields,
          { key, label: '', type: 'text', required: false, placeholder: '', options: [] },
        ],
      };
    });

  // Cards are keyed by their stored key and not by index, so removing the first of three leaves
  // the other two inputs attached to their own entries. The add buttons stop at the same limits
  // that the draft module exports.
  return (
    <>
      <Card>
        {TEXTS.map(([name, label]) => (
          <Field
            key={name}
            aria-label={label}
            placeholder={label}
            multiline={name === 'description'}
            value={draft[name]}
            editable={!locked}
            onChangeText={(text) => edit(() => ({ [name]: text }))}
          />
        ))}
        <LightButton
          title={state.running === 'upload' ? '正在上传海报…' : '从相册上传活动海报'}
          disabled={locked}
          onPress={uploadPoster}
        />
        <LightButton
          title={draft.mode === 'offline' ? '活动形式：线下' : '活动形式：线上'}
          disabled={locked}
          onPress={() => edit(({ mode }) => ({ mode: mode === 'offline' ? 'online' : 'offline' }))}
        />
        {TIMES.map(([name, label]) => (
          <IOSDateTimeField
            key={name}
            label={label}
            scopeKey={scopeKey}
            value={draft[name]}
            disabled={locked}
            onChange={(time) => edit(() => ({ [name]: time }))}
          />
        ))}
        <LightButton
          title={draft.waitlistEnabled ? '候补：已开启' : '候补：已关闭'}
          disabled={locked}
          onPress={() => edit(({ waitlistEnabled }) => ({ waitlistEnabled: !waitlistEnabled }))}
        />
      </Card>

      <SectionTitle>票种与名额</SectionTitle>
      {draft.tickets.map((ticket, index) => (
        <TicketCard
          key={ticket.key}
          isOnly={draft.tickets.length === 1}
          {...{ ticket, index, locked, edit }}
        />
      ))}
      <LightButton
        title="添加票种"
        disabled={locked || draft.tickets.length >= MAX_TICKETS}
        onPress={addTicket}
      />

      <SectionTitle>报名表</SectionTitle>
      <Notice>姓名、手机号为必填基础项；可增加最多20项资料。选择题选项可用换行或中英文逗号分隔。</Notice>
      {draft.registrationFields.map((field, index) => (
        <QuestionCard key={field.key} {...{ field, index, locked, edit }} />
      ))}
      <LightButton
        title="添加报名字段"
        disabled={locked || draft.registrationFields.length >= MAX_FIELDS}
        onPress={addQuestion}
      />
    </>
  );
}
