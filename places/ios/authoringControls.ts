import type { StagePlaces } from '../../scripts/stagePlaces';

const at = 'bench/authoringControls';

export const places: StagePlaces = () => ({
  'controls-bar': { at, shows: '保存草稿' },
  'controls-preview': { at, steps: ['预览', '预览解锁后效果'], shows: /^付费附件：/ },
});
