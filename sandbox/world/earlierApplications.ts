/*
 * Builds the hiking club's join applications by pairing set messages with accounts from the world.
 * Answered entries come first and pending ones follow, and one running position decides an entry's
 * id, applicant and age. Moving an entry therefore changes all three.
 */
import { idOf } from '../ids';
import type { World } from '../world';
import type { Account } from './accounts';
import { membershipOf } from './communities';
import { HOUR_MS, timeText } from './time';

const ANSWERED = [
  ['approved', '走过武功山和四姑娘山大峰，想找固定的队伍。', '欢迎，出发前记得看装备清单。'],
  ['rejected', '代理户外用品，想在群里发发优惠。', '社群不接受广告，抱歉。'],
  ['approved', '同事介绍来的，周末有空。', null],
  ['rejected', null, '请补充徒步经历后再申请。'],
] as const;

const WAITING = [
  '膝盖做过手术，医生说可以走缓坡了。',
  '想带十岁的儿子一起，他能走八公里。',
  '会看等高线，可以帮忙做路书。',
  null,
  '刚搬来这座城市，一个人不敢进山。',
  '有车，五座，可以顺路带人。',
  '退休了，每天走一万步，想走远一点。',
  '跑过两次半马，没走过山路。',
  '',
  '喜欢拍野花，走得慢，不会掉队。',
  '学过急救，证还在有效期内。',
  '看了上周的后山路线，很想跟一次。',
];

/** What the hiking club's managers have answered and what waits for them, the oldest first. */
export function earlierApplications({ accounts, communities: { hiking }, startedAt }: World) {
  const demo: Account[] = [accounts.lin, accounts.chen, accounts.zhou];
  const people = accounts.original.filter((account) => !demo.includes(account));
  const members = people.filter(({ id }) => membershipOf(hiking, id)?.role === 'member');
  // Indexed by the position in the whole list, not among the strangers, so the last of the 16
  // entries needs `strangers[15]`. With fewer accounts, reading its `id` throws.
  const strangers = people.filter(({ id }) => !membershipOf(hiking, id));
  const all = [...ANSWERED, ...WAITING.map((message) => ['pending', message, null] as const)];
  return all.map(([status, message, reviewReason], at) => {
    // Entry 0 is 16 × 7.3 = 116.8 hours old and the last one 7.3, so the list runs from old to
    // new.
    const createdAt = startedAt - (all.length - at) * 7.3 * HOUR_MS;
    return {
      id: idOf(`join application ${at}`),
      communityId: hiking.id,
      applicantId: (status === 'approved' ? members : strangers)[at]!.id,
      status,
      message,
      reviewReason,
      createdAt: timeText(createdAt),
      reviewedAt: status === 'pending' ? null : timeText(createdAt + 2 * HOUR_MS),
    };
  });
}
