/*
 * Holds members' feedback and the staff's replies, and fills it with earlier entries for two demo
 * members. Each entry is written as a short tuple, and `sentBy` derives its times, pictures and
 * reply fields from the tuple's place, category and reply. The map of announced pictures starts
 * empty.
 */
import { createEvent } from '../events';
import { idOf } from '../ids';
import { addToWorld } from '../world';
import { DAY_MS, timeText } from './time';

export interface Feedback {
  id: string;
  userId: string;
  category: string;
  title: string;
  body: string;
  status: 'submitted' | 'in_progress' | 'resolved' | 'closed';
  /** The object keys of its pictures. */
  imageUrls: string[];
  adminReply: string | null;
  repliedAt: string | null;
  /**
   * Set only for `resolved` among the earlier entries; a `closed` one has a reply time but null
   * here.
   */
  resolvedAt: string | null;
  createdAt: string;
  updatedAt: string;
}

declare module '../world' {
  interface World {
    feedback: {
      /** The newest first. */
      all: Feedback[];
      /** The pictures that were announced, by their reference. */
      attachments: Map<string, { userId: string; objectKey: string }>;
    };
  }
}

/**
 * Carries the whole entry. The replies below are written straight into the entries, without this
 * event.
 */
export const feedbackAnswered = createEvent<Feedback>();

/**
 * Leave out the reply for an entry that nobody has answered: the reply, its time and the resolved
 * time all become null.
 */
type Earlier = [Feedback['status'], category: string, title: string, body: string, reply?: string];

const OF_LIN: Earlier[] = [
  ['submitted', 'suggestion', '希望活动能加到日历', '报名以后想一键加到手机日历，免得忘了时间。'],
  [
    'in_progress',
    'bug',
    '课程进度没有同步',
    '平板上看完第三节，手机上还停在第二节。',
    '已复现，工程师正在排查。',
  ],
  [
    'resolved',
    'payment',
    '充值后钻石晚到',
    '昨晚充值六十元，十分钟后才到账。',
    '当晚支付通知有延迟，钻石已全部到账，抱歉让你久等。',
  ],
  [
    'closed',
    'content',
    '广场上有重复的广告',
    '同一条卖茶叶的图文连着出现了三次。',
    '相关内容已下架，感谢反馈。',
  ],
  [
    'resolved',
    'complaint',
    '有人私下拉成员进群',
    '一位新成员在评论里反复留联系方式。',
    '已对该账号作出警告。',
  ],
  ['resolved', 'suggestion', '想要深色模式', '晚上读长文有点刺眼。', '现在可以在设置中心的外观里切换了。'],
  ['closed', 'other', '怎么更换手机号', '旧号码下个月停用，想提前换掉。', '请通过官方站的身份复核流程办理。'],
  ['resolved', 'bug', '签到码显示不全', '字体调大以后，签到码最后一位被挡住了。', '新版本已修复。'],
  ['in_progress', 'suggestion', '成员名单希望能搜索', '人一多，找一位成员要翻好几页。'],
  [
    'resolved',
    'payment',
    '发票抬头填错了',
    '读书会的发票少写了一个字，想重开。',
    '原发票已作废，请重新申请。',
  ],
  ['closed', 'content', '课程封面与内容不符', '封面写着十二节，目录里只有八节。', '作者已更正封面。'],
  ['resolved', 'other', '想给社群换个名字', '改名以后，原来的链接还能用吗？', '可以，链接不会变。'],
];
const OF_CHEN: Earlier[] = [
  ['submitted', 'suggestion', '山里没信号时也想看行程', '活动详情能不能存在手机上？'],
];

addToWorld('feedback', ({ accounts, now }) => {
  const sentBy = (userId: string, earlier: Earlier[]) =>
    earlier.map(([status, category, title, body, reply], index): Feedback => {
      // Entries lie nine days apart: the first is 2 days old and the twelfth 2 + 11 × 9 = 101. A
      // reply comes a day after, so even the newest could have one before now.
      const sentAt = now() - (2 + index * 9) * DAY_MS;
      const [createdAt, repliedAt] = [timeText(sentAt), reply ? timeText(sentAt + DAY_MS) : null];
      // The id is made from the title only, so titles must be unique across both lists. Bug
      // reports get one picture key, with the place padded to 16 digits: place 1 ends in fifteen
      // zeros and a 1.
      return {
        id: idOf(`feedback ${title}`),
        userId,
        category,
        title,
        body,
        status,
        imageUrls: category === 'bug' ? [`feedback/${userId}/${String(index).padStart(16, '0')}.png`] : [],
        adminReply: reply ?? null,
        repliedAt,
        resolvedAt: status === 'resolved' ? repliedAt : null,
        createdAt,
        updatedAt: repliedAt ?? createdAt,
      };
    });
  return {
    all: [...sentBy(accounts.lin.id, OF_LIN), ...sentBy(accounts.chen.id, OF_CHEN)],
    attachments: new Map(),
  };
});
