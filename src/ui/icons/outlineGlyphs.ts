/** A box on a canvas of 24 by 24: its outline with some sides left open, or a filled bar. */
export interface Shape {
  /** Left, top, width, height. */
  box: readonly [number, number, number, number];
  bar?: true;
  /** The sides that aren't drawn: t, r, b, l. */
  open?: string;
  /** All corners, or top left, top right, bottom right, bottom left. */
  radius?: number | readonly [number, number, number, number];
  turn?: number;
  skew?: number;
}

export type AndroidIconName =
  | 'like'
  | 'comment'
  | 'bookmark'
  | 'share'
  | 'more'
  | 'lock'
  | 'plaza'
  | 'communities'
  | 'publish'
  | 'updates'
  | 'account'
  | 'management'
  | 'switch'
  | 'settings'
  | 'wallet'
  | 'content'
  | 'arrow';

const line: Pick<Shape, 'bar' | 'radius'> = { bar: true, radius: 1 };

export const glyphs: Record<AndroidIconName, readonly Shape[]> = {
  like: [
    { box: [1.98, 4.81, 10, 5.8], open: 'b', radius: [5, 5, 0, 0], turn: -45 },
    { box: [12.02, 4.81, 10, 5.8], open: 'b', radius: [5, 5, 0, 0], turn: 45 },
    { box: [7, 7.73, 10, 10], open: 'tr', turn: -45 },
  ],
  comment: [
    { box: [2, 3, 20, 15], radius: 5 },
    { box: [6, 15.75, 5, 4], open: 'tr', skew: -35 },
  ],
  bookmark: [
    { box: [5, 2.5, 14, 19], open: 'b', radius: [2, 2, 0, 0] },
    { box: [7, 15.4, 10, 10], open: 'rb', turn: 45 },
  ],
  share: [
    { box: [3, 11.5, 18, 10], open: 't', radius: [0, 0, 3, 3] },
    { ...line, box: [11.2, 3, 1.6, 13] },
    { box: [8.5, 4, 7, 7], open: 'rb', turn: 45 },
  ],
  more: [
    { bar: true, box: [3.5, 10.5, 3, 3], radius: 2 },
    { bar: true, box: [10.5, 10.5, 3, 3], radius: 2 },
    { bar: true, box: [17.5, 10.5, 3, 3], radius: 2 },
  ],
  lock: [
    { box: [7, 1.5, 10, 10], open: 'b', radius: [6, 6, 0, 0] },
    { box: [4, 10.8, 16, 11], radius: 3 },
  ],
  plaza: [
    { box: [3.5, 3.5, 7, 7], radius: 2 },
    { box: [13.5, 3.5, 7, 7], radius: 2 },
    { box: [3.5, 13.5, 7, 7], radius: 2 },
    { box: [13.5, 13.5, 7, 7], radius: 2 },
  ],
  communities: [
    { box: [4, 3, 8, 8], radius: 4 },
    { box: [1, 13, 14, 8], open: 'b', radius: [7, 7, 0, 0] },
    { box: [15, 5, 6, 6], radius: 3 },
    { box: [16, 13, 7, 8], open: 'bl', radius: [0, 6, 0, 0] },
  ],
  publish: [
    { box: [2, 2, 20, 20], radius: 5 },
    { ...line, box: [6, 11.2, 12, 1.6] },
    { ...line, box: [11.2, 6, 1.6, 12] },
  ],
  updates: [
    { box: [5, 2.5, 14, 15], open: 'b', radius: [8, 8, 0, 0] },
    { ...line, box: [3, 17, 18, 1.6] },
    { ...line, box: [10, 20, 4, 2] },
  ],
  account: [
    { box: [8, 2.5, 8, 8], radius: 4 },
    { box: [3, 12.5, 18, 9], open: 'b', radius: [10, 10, 0, 0] },
  ],
  management: [
    { box: [4, 2, 16, 20], radius: 2 },
    { ...line, box: [8, 7, 8, 1.6] },
    { ...line, box: [8, 11.2, 8, 1.6] },
    { ...line, box: [8, 15.4, 8, 1.6] },
  ],
  switch: [
    { ...line, box: [3.5, 7.2, 17, 1.6] },
    { box: [14.2, 5.2, 5.6, 5.6], open: 'bl', turn: 45 },
    { ...line, box: [3.5, 15.2, 17, 1.6] },
    { box: [4.2, 13.2, 5.6, 5.6], open: 'tr', turn: 45 },
  ],
  settings: [
    { box: [5, 5, 14, 14], radius: 7 },
    { box: [9, 9, 6, 6], radius: 3 },
    { ...line, box: [10.8, 1.6, 2.4, 4] },
    { ...line, box: [16.74, 4.06, 2.4, 4], turn: 45 },
    { ...line, box: [19.2, 10, 2.4, 4], turn: 90 },
    { ...line, box: [16.74, 15.94, 2.4, 4], turn: 135 },
    { ...line, box: [10.8, 18.4, 2.4, 4] },
    { ...line, box: [4.86, 15.94, 2.4, 4], turn: 45 },
    { ...line, box: [2.4, 10, 2.4, 4], turn: 90 },
    { ...line, box: [4.86, 4.06, 2.4, 4], turn: 135 },
  ],
  wallet: [
    { box: [2, 4, 20, 16], radius: 3 },
    { box: [14, 9, 8, 6], radius: 2 },
    { ...line, box: [16.5, 11, 2, 2] },
  ],
  content: [
    { box: [4, 2, 16, 20], radius: 2 },
    { ...line, box: [8, 7, 8, 1.6] },
    { ...line, box: [8, 11.2, 8, 1.6] },
    { ...line, box: [8, 15.4, 5, 1.6] },
  ],
  arrow: [{ box: [3.5, 7, 10, 10], open: 'bl', turn: 45 }],
};
