import { memo } from 'react';

import { AndroidSectionHeading } from '../../ui/pageChrome';
import { Button, Checkbox, Field } from '../../ui/widgets';
import {
  hasMember,
  MAX_CHOSEN_MEMBERS,
  NOTICE_AUDIENCES,
  type NoticeComposer,
  type NoticeState,
} from './createNoticeComposer';
import type { NoticeRecipientCandidate } from './noticeReplies';

const AUDIENCE_LABELS = { all: '全体成员', admin: '全体管理员', promoter: '全体推广员', creator: '全体讲师' };

interface NoticeRecipientsProps extends Omit<NoticeState, 'title' | 'body' | 'confirmed' | 'message'> {
  composer: NoticeComposer;
}

/** Who gets a notice: whole groups, members found by name, or both. */
export const NoticeRecipients = memo(function NoticeRecipients(props: NoticeRecipientsProps) {
  const { audiences, members, query, results, page, more, searching, publishing, composer } = props;
  const memberChoice = (member: NoticeRecipientCandidate, verb = '') => (
    <Checkbox
      key={member.userId}
      label={`${verb}${member.nickname} · ${member.publicId}`}
      checked={hasMember(members, member)}
      disabled={publishing}
      onChange={() => composer.toggleMember(member)}
    />
  );
  return (
    <>
      <AndroidSectionHeading>接收范围</AndroidSectionHeading>
      {NOTICE_AUDIENCES.map((audience) => (
        <Checkbox
          key={audience}
          label={AUDIENCE_LABELS[audience]}
          checked={audiences.includes(audience)}
          disabled={publishing}
          onChange={() => composer.toggleAudience(audience)}
        />
      ))}
      <Field
        placeholder="昵称或Zentrova通行证"
        accessibilityLabel="搜索具体成员"
        maxLength={100}
        value={query}
        editable={!publishing}
        onChangeText={composer.setQuery}
      />
      <Button
        title={searching ? '搜索中…' : '搜索成员'}
        variant="light"
        disabled={publishing || searching || query.trim() === ''}
        onPress={() => void composer.search()}
      />
      {results.map((member) => memberChoice(member))}
      {more && (
        <Button
          title="加载更多成员"
          variant="light"
          disabled={publishing || searching}
          onPress={() => void composer.search(page + 1)}
        />
      )}
      {members.length > 0 && (
        <AndroidSectionHeading>{`已选成员（${members.length}/${MAX_CHOSEN_MEMBERS}）`}</AndroidSectionHeading>
      )}
      {members.map((member) => memberChoice(member, '移除 '))}
    </>
  );
});
