import { androidDateTime } from '../../core/dateTime';
import { Button, Card, Notice, TextLine } from '../../ui/widgets';
import { standingText } from './communityMember';
import { MemberDraftFields } from './MemberDraftFields';
import type { Members, OpenProfile } from './useMembers';

export function MemberProfile({ profile, members }: { profile: OpenProfile; members: Members }) {
  const { member, state, mutationAvailable, history = [] } = profile;
  const { busy, editable, dirty } = members;
  const isBeyondActor = !editable && !busy && mutationAvailable !== false && state !== 'pending';
  return (
    <>
      {profile.currentMemberMissing && (
        <Notice>这位成员目前已不在社群。下方为原申请资料，不代表当前成员状态。</Notice>
      )}
      <Card>
        <TextLine kind="title">{member.nickname}</TextLine>
        <TextLine>{standingText(member)}</TextLine>
        <TextLine kind="hint">手机号：{member.phoneMasked}</TextLine>
        <TextLine kind="hint">加入时间：{androidDateTime(member.joinedAt)}</TextLine>
        <TextLine kind="hint">
          有效期：{member.expiresAt === null ? '长期有效' : androidDateTime(member.expiresAt)}
        </TextLine>
      </Card>
      {state === 'pending' && <Notice>上次操作尚未确认，请先核对原成员；其他成员仍可独立处理。</Notice>}
      {history.length > 0 && (
        <Card>
          <TextLine kind="title">{`已核实的成员修改：${history.length} 次`}</TextLine>
          {history.slice(-3).map(({ id, appliedAt }) => (
            <TextLine key={id}>{androidDateTime(appliedAt)} · 原操作已确认</TextLine>
          ))}
          <TextLine kind="hint">历史结果不代表当前角色或权限。再次修改前请重新加载。</TextLine>
        </Card>
      )}
      {mutationAvailable === false && state === 'ready' && (
        <Notice>成员修改功能尚未开放，当前可查看成员资料和操作记录。</Notice>
      )}
      <Button
        title="重新核对成员"
        variant="light"
        disabled={busy}
        onPress={() => void members.open(member)}
      />
      {isBeyondActor && <Notice>社群主不能在此修改；调整管理员需要社群主授权。</Notice>}
      <MemberDraftFields profile={profile} disabled={!editable} edit={members.edit} />
      <Button title="保存成员设置" disabled={!editable || !dirty} onPress={() => void members.save()} />
      <Button
        title="查看成员操作记录"
        variant="light"
        disabled={busy}
        onPress={() => void members.showRecords(member)}
      />
    </>
  );
}
