import { androidDateTime } from '../../core/dateTime';
import { isRecord, isSafeInteger, type JsonRecord } from '../../core/json';
import { serverMoney } from '../../core/money';
import { textOf } from '../../core/text';
import type { AppScreen } from '../../navigation/routes';

export type ContentKind = 'post' | 'activity' | 'course';

/** A post, an activity or a course as its card in the community shows it. */
export interface CommunityContent {
  id: string;
  kind: ContentKind;
  title: string;
  /** Without empty lines. */
  text: string;
  /** The line at the foot of the card. */
  facts: string;
  /** Who wrote a post; the others don't name anyone. */
  author: string;
  isFeatured: boolean;
  column: string;
  /** What the server sent, for the badges. */
  record: JsonRecord;
}

interface ContentKindTraits {
  label: string;
  emptyMessage: string;
  /** Shows one of them. */
  screen: AppScreen;
  path: (communityId: string) => string;
  facts: (record: JsonRecord) => string;
}

const countOf = (value: unknown) => (isSafeInteger(value, 0) ? value : 0);

/** In the order of the tabs. */
export const contentKinds: Record<ContentKind, ContentKindTraits> = {
  post: {
    label: '图文',
    emptyMessage: '当前栏目暂无图文',
    screen: 'postDetail',
    path: (communityId) => `/communities/${communityId}/posts/page`,
    facts: ({ likeCount, commentCount }) =>
      `${countOf(likeCount)} 赞 · ${countOf(commentCount)} 评论 · 查看详情`,
  },
  activity: {
    label: '活动',
    emptyMessage: '当前社群暂无活动',
    screen: 'activities',
    path: (communityId) => `/activities/page?communityId=${communityId}`,
    facts: ({ startsAt, registrationCount }) =>
      `${androidDateTime(startsAt)} · ${countOf(registrationCount)} 人报名`,
  },
  course: {
    label: '课堂',
    emptyMessage: '当前社群暂无课堂',
    screen: 'courseDetail',
    path: (communityId) => `/courses/page?communityId=${communityId}`,
    facts: ({ lessonCount, learnerCount, priceMinor }) => {
      const price = priceMinor ? serverMoney(priceMinor) : '免费';
      return `${countOf(lessonCount)} 节 · ${countOf(learnerCount)} 人学习 · ${price}`;
    },
  },
};

export function readContent(kind: ContentKind, record: JsonRecord & { id: string }): CommunityContent {
  return {
    id: record.id,
    kind,
    title: textOf(record.title),
    text: textOf(kind === 'post' ? record.body : record.description).replace(/\n\s*\n/g, '\n'),
    facts: contentKinds[kind].facts(record),
    author: isRecord(record.author) ? textOf(record.author.nickname) : '',
    isFeatured: record.featured === true,
    column: textOf(record.contentColumn),
    record,
  };
}
