import { labelFor } from '../../../core/labels';
import { Button, Card, SwitchRow, TextLine } from '../../../ui/widgets';
import type { MemberChangePatch } from '../../members/change/memberChangePatch';
import type { CommunityMember } from '../../members/communityMember';
import { MoreButton } from '../../members/MoreButton';

export type ListedMember = Pick<
  CommunityMember,
  'userId' | 'nickname' | 'phoneMasked' | 'status' | 'role' | 'permissions'
>;

const STATUSES = { active: '正常', left: '已退出', blacklisted: '已屏蔽' };
const ROLES = { owner: '社群主', admin: '管理员' };
const FLAGS = [
  ['contentManage', '内容审核'],
  ['activityManage', '活动管理'],
  ['courseManage', '课程管理'],
  ['memberManage', '成员管理'],
  ['financeManage', '财务操作'],
  ['growthManage', '推广与激励'],
  ['dataExport', '数据导出'],
] as const;

interface MemberProps {
  member: ListedMember;
  expanded: boolean;
  onToggle: () => void;
  onChange: (change: MemberChangePatch) => void;
  onRecords?: () => void;
}

export function AcceptanceMember({ member, expanded, onToggle, onChange, onRecords }: MemberProps) {
  const { nickname, phoneMasked, status, role, permissions } = member;
  const isAdmin = role === 'admin';
  return (
    <Card>
      <TextLine kind="title">{nickname}</TextLine>
      <TextLine kind="hint">
        {[phoneMasked, labelFor(STATUSES, status), labelFor(ROLES, role, '成员')].join(' · ')}
      </TextLine>
      {role !== 'owner' && <MoreButton label={`${nickname}的成员操作`} onPress={onToggle} />}
      {role !== 'owner' && expanded && (
        <>
          {isAdmin ? (
            <Button
              title="降为成员"
              variant="light"
              onPress={() => onChange({ role: 'member', permissions: {} })}
            />
          ) : (
            <Button
              title="设为管理员"
              variant="light"
              onPress={() => onChange({ role: 'admin', permissions: { contentManage: true } })}
            />
          )}
          {isAdmin &&
            FLAGS.map(([flag, label]) => (
              <SwitchRow
                key={flag}
                title={label}
                spokenLabel={`${nickname}的${label}`}
                value={permissions[flag] === true}
                onChange={(value) => onChange({ permissions: { ...permissions, [flag]: value } })}
              />
            ))}
          <Button title="移出社群" variant="light" onPress={() => onChange({ status: 'left' })} />
          <Button title="加入黑名单" variant="danger" onPress={() => onChange({ status: 'blacklisted' })} />
        </>
      )}
      {onRecords && <Button title="查看操作记录" variant="light" onPress={onRecords} />}
    </Card>
  );
}
