/*
 * Supplies the written recaps of past activities, with pictures and sometimes a video. Each recap
 * is tied to an activity found by its title, from which it takes its author and its time of
 * writing. Three are published and one is a draft, so both states exist from the start.
 */
import { idOf } from '../ids';
import { pictureUrl } from '../pictures/pictureUrl';
import { VIDEO_URL } from '../video/sunrise';
import { addToWorld, type World } from '../world';
import { DAY_MS, timeText } from './time';

export interface RecapMedia {
  id: string;
  type: 'image' | 'video';
  sortOrder: number;
  url: string;
  posterUrl: string | null;
  caption: string;
}

export interface Recap {
  activityId: string;
  authorUserId: string;
  title: string;
  body: string;
  status: 'draft' | 'published';
  publishedAt: string | null;
  createdAt: string;
  updatedAt: string;
  media: RecapMedia[];
}

/** A video's scene is its poster. */
type Picture = [scene: string, caption: string, type?: 'video'];

function createRecaps({ activities }: World) {
  function recap(activityTitle: string, title: string, paragraphs: string[], pictures: Picture[]): Recap {
    // The title must be that of an existing activity, since its id, end and organizer are all
    // needed.
    const activity = activities.titled(activityTitle);
    // One day after the end: an activity that ends on 1 May at 18:00 has its recap on 2 May at
    // 18:00.
    const writtenAt = timeText(Date.parse(activity.endsAt) + DAY_MS);
    return {
      activityId: activity.id,
      authorUserId: activity.organizerUserId,
      title,
      body: paragraphs.join('\n\n'),
      status: 'published',
      publishedAt: writtenAt,
      createdAt: writtenAt,
      updatedAt: writtenAt,
      media: pictures.map(([scene, caption, type], sortOrder) => {
        // The position is part of the name, so two pictures of the same scene in one recap, such
        // as 'mountain', are still told apart.
        const picture = pictureUrl(scene, `${title} ${sortOrder}`);
        return {
          id: idOf(`picture ${sortOrder} of recap ${title}`),
          type: type ?? 'image',
          sortOrder,
          url: type ? VIDEO_URL : picture,
          posterUrl: type ? picture : null,
          caption,
        };
      }),
    };
  }

  const all: Recap[] = [
    recap(
      '读书会两周年',
      '两年，四十一本书',
      [
        '那天来了六十多人，椅子不够，后到的就坐在窗台上。我们把两年里读过的书按顺序摆在长桌上，一直摆到了门口。',
        '温爷爷念了第一次见面的签到表，上面只有五个名字。五个人那天都在。',
        '最后每人写了一张明信片给明年的自己，由阿桂保管。三周年见。',
      ],
      [
        ['book', '四十一本书，按读的顺序排好'],
        ['gathering', '散场前的合影'],
        ['cup', ''],
      ],
    ),
    recap(
      '净山行动',
      '我们背下来八十三公斤',
      [
        '从水库西门到二号观景台，四公里路走了五个小时。最多的是矿泉水瓶，最重的是一只轮胎。',
        '谢谢每一个弯过腰的人。开春再去一次北坡。',
      ],
      [
        ['mountain', '收拾干净的二号观景台'],
        ['mountain', '出发前在水库西门等到的日出', 'video'],
      ],
    ),
    recap('新年第一跑', '天亮的时候正好跑到桥上', ['零下三度，没有人迟到。终点的豆浆是老杨请的。'], []),
    {
      ...recap('老照片认街', '认出了十九条街', ['还有七张没人认得。'], []),
      status: 'draft',
      publishedAt: null,
    },
  ];
  // Drafts are returned as well, so a caller that shows recaps to members has to look at `status`.
  // An activity without a recap gives null.
  return { all, of: (activityId: string) => all.find((one) => one.activityId === activityId) ?? null };
}

declare module '../world' {
  interface World {
    recaps: ReturnType<typeof createRecaps>;
  }
}

addToWorld('recaps', createRecaps);
