/*
 * Gives six stops on bench and account pages, each with the text that proves arrival; three need a
 * tap first, and none reads the world.
 */
import type { StagePlaces } from '../../scripts/stagePlaces';

export const places: StagePlaces = () => ({
  kit: { at: 'bench/kit', shows: '条目与按钮' },
  'kit-date': { at: 'bench/kit', steps: ['活动结束时间，选择日期与时间'], shows: '确定' },
  'kit-switcher': { at: 'account', steps: ['打开社群切换'], shows: '切换社群' },
  appearance: { at: 'bench/appearance', steps: ['外观'], shows: '外观保存在此设备' },
  legal: { at: 'bench/legal', shows: '查看完整用户协议' },
  verification: { at: 'bench/verification', shows: 'Zentrova智能验证' },
});
