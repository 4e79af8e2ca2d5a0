/*
 * Makes the notifications that a member already has when the world starts. The account id picks a
 * function that writes the lines, and the line's position then gives the id, the age and whether
 * it has been read. Texts that open a post, activity or course look it up by title, so these must
 * be in the world already.
 */
import { idOf } from '../ids';
import type { World } from '../world';
import type { MemberNotification, News } from './news';
import { HOUR_MS, timeText } from './time';

type Line = [category: News['category'], title: string, body: string, action?: News['action']];

/**
 * Counted from the newest, so `chen`, with a single line, has nothing read.
 */
const UNREAD = 4;

/** `lin` has more than a page, of every kind. */
function newsOfLin({ posts, activities, courses, communities }: World): Line[] {
  // The helpers read `id` straight from the lookup, so a title here must match one in the world to
  // the letter.
  const post = (title: string) => ({ screen: 'post', entityId: posts.titled(title).id });
  const activity = (title: string) => ({ screen: 'activity', entityId: activities.titled(title).id });
  const course = (title: string) => ({ screen: 'course', entityId: courses.titled(title).id });
  const reading = { screen: 'community', entityId: communities.reading.id };
  return [
    [
      'content',
      '你的内容有新评论',
      '有书友在《雨天适合读的五本薄书》下留了言。',
      post('雨天适合读的五本薄书'),
    ],
    ['activity', '报名成功', '你已报名「春播种子交换会」，到场请出示签到码。', activity('春播种子交换会')],
    ['course', '课程有更新', '「阳台种菜第一年」新增了课时，可以接着学了。', course('阳台种菜第一年')],
    ['system', '平台维护通知', '本周四凌晨 2:00 至 3:00 系统维护，期间可能无法发布内容。'],
    ['community', '有新成员加入', '城南读书会这周来了三位新书友，去打个招呼吧。', reading],
    ['earnings', '收益已结算', '上个月的收益已结算，可在“收益与提现记录”中查看。', { screen: 'account' }],
    [
      'activity',
      '已进入候补',
      '「老城走读：只走小路」名额已满，有人退出时会按顺序递补。',
      activity('老城走读：只走小路'),
    ],
    ['transaction', '退款已到账', '「拆一台旧收音机」的报名费已原路退回。', activity('拆一台旧收音机')],
    ['content', '内容已通过审核', '《下个月读什么，请投票》已经发布。', post('下个月读什么，请投票')],
    ['system', '你的年度回顾已生成', '这一年你读过的书、去过的活动，都在里面。', { screen: 'yearInReview' }],
    [
      'course',
      '试看权益已到期',
      '「从零开始看懂等高线」的试看已结束，学习记录会为你保留。',
      course('从零开始看懂等高线'),
    ],
    ['transaction', '支付成功', '你已购买「慢读一首诗」。', course('慢读一首诗')],
    ['activity', '感谢参加', '「读书会两周年」已经结束，谢谢你来。', activity('读书会两周年')],
  ];
}

function newsOfChen({ posts }: World): Line[] {
  const { id, title } = posts.titled('北坡环线：十二公里，适合第一次走山路的人');
  return [
    ['content', '你的内容有新评论', `有山友在《${title}》下留了言。`, { screen: 'post', entityId: id }],
  ];
}

/** What a member was told before the world began, the newest first. */
export function earlierNotifications(world: World, accountId: string): MemberNotification[] {
  const { lin, chen } = world.accounts;
  // The table holds functions, not lists, so only the asked member's titles are looked up. Any
  // other account gets an empty list.
  const lines = { [lin.id]: newsOfLin, [chen.id]: newsOfChen }[accountId]?.(world) ?? [];
  return lines.map(([category, title, body, action], i) => {
    // The gaps widen with the square of the position: 1, 8, 29 and 64 hours for the unread ones,
    // then 113, up to 1009 hours (42 days) for the thirteenth. Read ones were read an hour after
    // they came, which is still before the start.
    const time = world.startedAt - (1 + 7 * i ** 2) * HOUR_MS;
    return {
      id: idOf(`notification ${i} of ${accountId}`),
      category,
      title,
      body,
      action,
      createdAt: timeText(time),
      readAt: i < UNREAD ? null : timeText(time + HOUR_MS),
    };
  });
}
