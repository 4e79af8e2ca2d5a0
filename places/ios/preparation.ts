/*
 * Gives six stops of one onboarding page, told apart by the buttons tapped on the way.
 */
import type { StagePlaces } from '../../scripts/stagePlaces';
import { ownerIdOf } from '../../sandbox/world/merchantApplications';

export const places: StagePlaces = ({ accounts, communities: { hiking } }) => {
  // The page is opened as the owner of the hiking community, looked up from the community itself,
  // so the account follows if the world names another owner.
  const company = { at: `bench/onboarding/${hiking.id}`, as: accounts.byId(ownerIdOf(hiking)) };
  const materials = '准备其他办理材料';
  return {
    'prepare-contact': { ...company, steps: ['填写联系人与开户行'], shows: '联行号（如适用）' },
    'prepare-identity': { ...company, steps: ['填写证件与经营资料'], shows: '负责人证件截止日：长期' },
    'prepare-owners': {
      ...company,
      steps: ['填写最终受益人资料', '有其他最终受益人'],
      shows: '受益人1证件号码',
    },
    'prepare-materials': { ...company, steps: [materials], shows: '保留其他材料草稿' },
    'prepare-materials-checked': {
      ...company,
      steps: [materials, '检查其他办理材料'],
      shows: '返回编辑材料',
    },
    'prepare-check': { ...company, steps: ['检查完整开户资料'], shows: '仍需补齐与核对' },
  };
};
