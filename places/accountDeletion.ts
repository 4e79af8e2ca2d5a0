import type { Places } from '../scripts/places';

const deletion = { screen: 'settings', id: 'account-deletion' } as const;

export const places: Places = ({ accountDeletions: { waiting, turnedDown } }) => ({
  deletion: { ...deletion, shows: '核对身份并继续注销' },
  'deletion-question': {
    ...deletion,
    steps: [{ into: '输入 DELETE 确认注销', type: 'DELETE' }, '核对身份并继续注销'],
    shows: '确认永久注销账号？',
  },
  'deletion-processing': { ...deletion, as: waiting, shows: /注销申请正在处理/ },
  'deletion-failed': { ...deletion, as: turnedDown, shows: /账号注销尚未完成/ },
});
