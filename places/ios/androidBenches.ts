import type { StagePlaces } from '../../scripts/stagePlaces';

export const places: StagePlaces = ({ communities, posts }) => {
  const { id } = posts.titled('一个人走山，我会提前做的七件事');
  return {
    'shut-acceptance-settings': { at: 'bench/acceptance-settings' },
    'shut-community-records': { at: 'bench/community-records', shows: '社群日志与经营数据' },
    'shut-compact-unlock': { at: 'bench/compact-unlock', id, shows: /钻解锁内容$/ },
    'shut-course-operations': { at: 'bench/course-operations', shows: /^课程交付 · 共 [1-9]/ },
    'shut-diamond-contract': { at: 'bench/diamond-contract', shows: '10000 钻' },
    'shut-diamond-fixture': { at: 'bench/diamond-fixture', shows: /· 10000 钻$/ },
    'shut-join-approvals': { at: 'bench/join-approvals', open: true },
    'shut-keyed-join': { at: 'community', id: communities.birds.id, open: true, shows: '提交入群申请' },
    'shut-management-console': { at: 'bench/management-console' },
    'shut-paged-comments': { at: 'bench/paged-comments', id, shows: /^第 1 \/ \d+ 页/ },
    'shut-plain-creation': { at: 'bench/plain-creation', shows: /^创建免费加入的社群/ },
    'shut-profile-revision': { at: 'bench/profile-revision', open: true },
  };
};
