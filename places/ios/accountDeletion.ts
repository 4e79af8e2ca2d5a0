import type { StagePlaces } from '../../scripts/stagePlaces';

const at = 'settings/account-deletion';

export const places: StagePlaces = ({ accountDeletions: { turnedDown } }) => ({
  deletion: { at, shows: '核对身份并继续注销' },
  'deletion-failed': { at, as: turnedDown, shows: /账号注销尚未完成/ },
});
