import { isConfirmed } from '../../../core/isConfirmed';
import type { DraftChange } from '../screen/createCourseAuthor';

/** Every change of the form goes through here. One with a question is dropped if anything changes meanwhile. */
export type EditEntry = (change: DraftChange, ask?: () => Promise<boolean>) => void;

/**
 * For what is typed. Of two presses on what the screen showed only the first counts, but a keyboard writes a word and
 * the space behind it at once.
 */
export type TypeEntry = (change: DraftChange) => void;

export const askToRemove = (title: string) => () =>
  isConfirmed(title, '仅修改当前编辑内容，保存后才会生效。已发布内容不能移除。', {
    text: '移除',
    style: 'destructive',
  });
