import { createViewState } from '../../core/createViewState';
import { addsNothing } from '../../core/edits';
import { isConfirmed } from '../../core/isConfirmed';
import { isSameJsonText } from '../../core/json';
import { mobileErrorMessage } from '../../core/messages/mobileErrorMessage';
import { discardCopy } from '../../core/pickedCopies';
import {
  type DraftSlot,
  holdsAnotherDraft,
  type SinglePublishDraftStore,
} from './createSinglePublishDraftStore';
import type { LocalPublishDraft, PublishAsset } from './localPublishDraft';

export interface DraftForm {
  currentDraft?: LocalPublishDraft;
  hasInput: boolean;
  onRestore: (draft: LocalPublishDraft) => void;
}

interface DraftBindingOptions {
  store: SinglePublishDraftStore | null;
  communityId: string;
  isCurrent: () => boolean;
  /** The form as it is at this moment. */
  form: () => DraftForm;
}

const mayOverwrite = () =>
  isConfirmed('覆盖本机草稿？', '此账号已有同类型草稿，覆盖后将替换原本机草稿。', {
    text: '确认覆盖',
    style: 'destructive',
  });

/** Connects one form with the slot for its draft. Each operation answers whether it was carried out. */
export function createDraftBinding({ store, communityId, isCurrent, form }: DraftBindingOptions) {
  const state = createViewState({ available: false, busy: false, message: '', savedText: '' });
  const change: typeof state.change = (next) => {
    if (isCurrent()) state.change(next);
  };
  const formText = () => JSON.stringify(form().currentDraft);
  let writes = 0;
  /** The saved draft that the form's input began as, or was last saved as. */
  let earlierText = '';

  /** Another form may have changed the slot since. */
  async function look(): Promise<void> {
    const before = writes;
    try {
      const slot = await store?.inspect();
      if (!slot || writes !== before) return;
      const savedText = slot.draft && slot.communityId === communityId ? JSON.stringify(slot.draft) : '';
      const known = state.getSnapshot();
      const message = savedText === known.savedText ? known.message : '';
      change({ available: slot.draft !== null, savedText, message });
    } catch (error) {
      change({ message: mobileErrorMessage(error, '本机草稿读取失败') });
    }
  }

  async function operate(operation: (store: SinglePublishDraftStore) => Promise<boolean>): Promise<boolean> {
    if (!store || state.getSnapshot().busy || !isCurrent()) return false;
    change({ busy: true, message: '' });
    try {
      return await operation(store);
    } catch (error) {
      change({ message: mobileErrorMessage(error, '本机草稿操作失败') });
      return false;
    } finally {
      change({ busy: false });
    }
  }

  const save = (draft: LocalPublishDraft, mayReplace: (slot: DraftSlot) => unknown = mayOverwrite) =>
    operate(async ({ inspect, save: write }) => {
      const savedText = JSON.stringify(draft);
      const slot = await inspect();
      if (holdsAnotherDraft(slot, communityId, draft) && !(await mayReplace(slot))) return false;
      if (!isCurrent() || (form().currentDraft && formText() !== savedText)) return false;
      await write(draft, slot.revision);
      const isDropped = ({ uri }: PublishAsset) => !draft.assets.some((asset) => asset.uri === uri);
      for (const { uri } of slot.draft?.assets.filter(isDropped) ?? []) void discardCopy(uri);
      writes += 1;
      earlierText = savedText;
      change({ available: true, savedText, message: '草稿已保存在本机，未提交服务器。' });
      return true;
    });

  /** Asks nothing, and replaces only an earlier version of the form's input. */
  async function keep(): Promise<void> {
    const { currentDraft } = form();
    const isEarlier = ({ draft }: DraftSlot) =>
      JSON.stringify(draft) === earlierText && !addsNothing(currentDraft, draft);
    if (currentDraft) await save(currentDraft, isEarlier);
  }

  const restore = (allowed: () => boolean = () => true) =>
    operate(async ({ inspect }) => {
      const before = formText();
      const { communityId: owner, draft } = await inspect();
      if (owner !== communityId) {
        change({ message: '本机草稿属于其他社群，请先切换到原社群再恢复；当前输入未改变。' });
        return false;
      }
      if (!allowed() || formText() !== before) return false;
      if (draft) {
        form().onRestore(draft);
        const message = '已恢复本机草稿；本机附件仍需可访问，提交前会再次检查。';
        earlierText = JSON.stringify(draft);
        change({ savedText: earlierText, message });
      }
      return true;
    });

  const isShown = (draft: LocalPublishDraft) => isSameJsonText(form().currentDraft ?? draft, draft);

  /** Unless told otherwise, only the draft that the form still shows goes: call this before the form is emptied. */
  const clear = (isSpent = isShown) =>
    operate(async ({ inspect, clear: empty }) => {
      const slot = await inspect();
      if (slot.draft && (slot.communityId !== communityId || !isSpent(slot.draft))) return false;
      await empty(slot.revision);
      writes += 1;
      change({ available: false, savedText: '', message: '' });
      return true;
    });

  const { getSnapshot, subscribe } = state;
  const holdsFile = (uri: string) => getSnapshot().savedText.includes(JSON.stringify(uri));
  const beginAnew = () => void (earlierText = '');
  return { getSnapshot, subscribe, look, holdsFile, save, keep, restore, clear, beginAnew };
}
