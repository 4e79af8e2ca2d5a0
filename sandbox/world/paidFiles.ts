/*
 * Seeds the world with small text files that belong to the paid parts of posts, and with an empty
 * map of download grants. A file finds its post through an id derived from the post's title, so a
 * title here has to match the one that the post's own id is made from.
 */
import { idOf } from '../ids';
import { addToWorld } from '../world';

/** A file of a post's paid part. */
export interface PaidFile {
  id: string;
  postId: string;
  fileName: string;
  mimeType: string;
  status: 'pending' | 'ready' | 'rejected';
  bytes: Uint8Array;
}

/**
 * Three rows share this title, which gives their files the same `postId`.
 */
const BOOKS = '整理了读书会两年来读过的二十三本书';

const TEXTS: [post: string, fileName: string, status: PaidFile['status'], text: string][] = [
  [
    '一个人走山，我会提前做的七件事',
    '行程卡模板.txt',
    'ready',
    '行程卡（贴在冰箱上）\n\n日期：\n几点从哪里上山：\n几点从哪里下山：\n最晚几点报平安：\n超过两个小时没有消息，请报警。\n今天穿的衣服：\n',
  ],
  [
    '川味小炒的火候，不用大火也能做',
    '小炒时间表.txt',
    'ready',
    '青椒肉丝：肉丝四十秒，青椒五十秒，合炒二十秒。\n土豆丝：洗两遍，一分十秒。\n空心菜：四十五秒，蒜最后放。\n',
  ],
  [
    '冬天阳台的十件小事',
    '配土比例表.txt',
    'ready',
    '叶菜：旧土六份，叶土三份，粗沙一份。\n根菜：再多加半份沙。\n育苗：叶土和粗沙各一半，过筛。\n',
  ],
  [
    BOOKS,
    '推荐顺序.txt',
    'ready',
    '第一组，开胃：三本薄的。\n第二组，要一点耐心：建议画地图。\n第三组，留到冬天。\n',
  ],
  [BOOKS, '第二年的讨论记录.txt', 'pending', '一月：到了十四个人，说了三个小时，没有结论。\n'],
  [
    BOOKS,
    '扫描的书页.txt',
    'rejected',
    '第一章的前十页，是从图书馆那一本上一页一页抄下来的，只给读书会自己人看。\n',
  ],
];

/**
 * Leaves out `postId` and the bytes themselves. `byteSize` counts UTF-8 bytes, not characters:
 * each Chinese character in these texts takes three.
 */
export function paidFileView({ id, fileName, mimeType, status, bytes }: PaidFile) {
  const kind = mimeType.startsWith('image/') ? 'image' : 'file';
  return {
    id,
    kind,
    fileName,
    mimeType,
    byteSize: bytes.length,
    status,
    publicUrl: null,
    visibility: 'paid',
  };
}

const createPaidFiles = (): PaidFile[] =>
  TEXTS.map(([title, fileName, status, text]) => ({
    id: idOf(`paid file ${fileName}`),
    postId: idOf(`post ${title}`),
    fileName,
    mimeType: 'text/plain',
    status,
    bytes: new TextEncoder().encode(text),
  }));

declare module '../world' {
  interface World {
    paidFiles: PaidFile[];
    /** The downloads that were granted, by the secret in their address. */
    paidFileGrants: Map<string, { file: PaidFile; expiresAt: number }>;
  }
}

addToWorld('paidFiles', createPaidFiles);
// The factory makes a new map on each call, so worlds don't share grants.
addToWorld('paidFileGrants', () => new Map());
