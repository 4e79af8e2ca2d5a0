import type { Dice } from './dice';
import type { Control } from './driver';

export const LEADS_BACK =
  /^(返回|关闭|取消$|收起|放弃|离开|稍后|完成$|知道了|好$|确定$)|(离开|返回|重新登录|back)$/;
const LEADS_ON = /确[认定]|提交|保存|发[布送表]|购买|支付|付款|解锁|报名|申请|创建|同意|通过|领取|兑换|核对/;

/** Drawn to empty fields, to what sends something and to what is untried, so that forms get to their end. */
export function chooseControl(controls: Control[], tried: ReadonlySet<string>, dice: Dice): number {
  function weightOf({ name, text, isInBars }: Control): number {
    if (isInBars) return 0.05;
    if (text !== undefined) return text ? 0.5 : 12;
    if (LEADS_ON.test(name)) return tried.has(name) ? 4 : 10;
    if (LEADS_BACK.test(name)) return 0.2;
    return tried.has(name) ? 0.3 : 1;
  }
  return controls.indexOf(dice.weighted(controls, weightOf));
}

const ODD_TEXTS = [
  '',
  '  ',
  '0',
  '-1',
  '1e21',
  '0.001',
  '😀𠮷',
  '%',
  '<b>"\\',
  '[a](javascript:1)',
  '长'.repeat(600),
];
const FITTING_TEXTS: [RegExp, string][] = [
  [/手机|电话/, '13800138000'],
  [/邮箱/, 'lin@example.com'],
  [/验证码/, '123456'],
  [/兑换码/, 'DH2BC750E039B6'],
  [/金额|价|元|数|名额|钻/, '12'],
  [/链接|网址|https/, 'https://example.com/a'],
];

export function chooseText(field: string, dice: Dice): string {
  if (dice.chance(0.2)) return dice.pick(ODD_TEXTS);
  const fitting = FITTING_TEXTS.find(([kind]) => kind.test(field));
  // Whoever types the same again means it, which mustn't pass for a write done twice.
  return fitting?.[1] ?? `周末一起去河边走走，顺便聊聊第 ${dice.below(1e6)} 件事`;
}
