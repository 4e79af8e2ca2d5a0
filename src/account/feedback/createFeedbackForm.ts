/*
 * Keeps the draft of new feedback and carries it through picking pictures, uploading them and
 * sending the text. Picking and submitting share one busy flag, which also makes edits be ignored.
 * During a submission, receiptPending separates failures that may be tried again from those that
 * may not: it is set just before the feedback leaves and cleared only by a verified receipt.
 */
import { createViewState } from '../../core/createViewState';
import { whilePicking } from '../../core/currentness/whilePicking';
import { isOneOf, isSafeInteger } from '../../core/json';
import { userFacingError } from '../../core/messages/userFacing';
import { discardCopy } from '../../core/pickedCopies';
import { serverNow } from '../../core/serverClock';
import type { ImagePicker, PickedImage } from '../../platform/ports';
import type { FeedbackClient, FeedbackImage } from './createFeedbackClient';
import { feedbackReceiptUnconfirmed, type FeedbackText } from './feedbackReplies';

interface FeedbackFormOptions {
  client: FeedbackClient;
  imagePicker: ImagePicker;
  isCurrent: () => boolean;
  /** Settles when the list of earlier feedback has been read again. */
  onAccepted: () => Promise<void>;
}

interface FeedbackInput extends FeedbackText {
  images: readonly FeedbackImage[];
}

export interface FeedbackFormState extends FeedbackInput {
  message: string;
  busy: boolean;
  /** The feedback has left and no receipt proves it. This form sends nothing any more. */
  receiptPending: boolean;
}

const MAX_IMAGES = 6;
const MAX_IMAGE_BYTES = 10 * 1024 * 1024;
/**
 * Has no category, so the chosen one survives both sending and discarding.
 */
const EMPTY = { title: '', body: '', images: [] };

/**
 * Checks the lower bounds only. The upper ones are left to submit, so that a text that is too long
 * gets an explanation instead of a disabled button.
 */
export const isLongEnough = ({ title, body }: FeedbackText): boolean =>
  title.trim().length >= 2 && body.trim().length >= 5;

/**
 * Returns null for a picture that can't be taken. A missing type is read as JPEG, but a missing
 * size is refused, because the size has to be announced before the upload.
 */
function acceptedImage({ uri, fileName, mimeType: named, fileSize }: PickedImage): FeedbackImage | null {
  const mimeType = named || 'image/jpeg';
  if (!isOneOf(['image/jpeg', 'image/png'] as const, mimeType)) return null;
  if (!isSafeInteger(fileSize, 1, MAX_IMAGE_BYTES)) return null;
  return { uri, fileName: fileName || `feedback-${serverNow()}.jpg`, mimeType, byteSize: fileSize };
}

/** The form for new feedback. It does one thing at a time, and goes on while the app is in the background. */
export function createFeedbackForm({ client, imagePicker, isCurrent, onAccepted }: FeedbackFormOptions) {
  const { getSnapshot, subscribe, change } = createViewState<FeedbackFormState>({
    ...EMPTY,
    category: 'suggestion',
    message: '',
    busy: false,
    receiptPending: false,
  });
  const isOpen = () => isCurrent() && !getSnapshot().busy;
  const say = (message: string) => change({ message });

  // Callers check isOpen first, with no wait in between, so a second tap already finds busy set. A
  // failure after the session has ended is dropped silently, but busy is released either way.
  async function whileBusy(
    work: () => Promise<void>,
    sentenceFor: (failure: unknown) => string,
  ): Promise<void> {
    change({ busy: true });
    try {
      await work();
    } catch (failure) {
      if (isCurrent()) say(sentenceFor(failure));
    } finally {
      change({ busy: false });
    }
  }

  async function addImages(room: number): Promise<void> {
    const isAllowed = await whilePicking(() => imagePicker.requestPermission());
    // Checked again after each wait, since the session can end while a system dialog is open.
    if (!isCurrent()) return;
    if (!isAllowed) return say('需要相册权限才能选择证据图片');
    const picked = await whilePicking(() => imagePicker.pick({ multiple: true, limit: room, quality: 0.92 }));
    if (!picked || !isCurrent()) return;
    // The picker may return more than the limit. With room for 3 and 4 picked, judged has three
    // entries, so the fourth finds undefined below and its copy is discarded like that of a
    // refused picture.
    const judged = picked.slice(0, room).map(acceptedImage);
    for (const { uri } of picked.filter((_, index) => !judged[index])) void discardCopy(uri);
    if (judged.includes(null)) say('仅支持 JPG、PNG 图片，且每张不能超过 10MB');
    change({ images: [...getSnapshot().images, ...judged.filter((image) => image !== null)] });
  }

  async function send(text: FeedbackText): Promise<void> {
    say('');
    // The uploads run side by side and the results keep the order of the pictures. One failure
    // stops the submission before any feedback is sent, and the next try uploads all pictures
    // again.
    const uploaded = await Promise.all(getSnapshot().images.map((image) => client.uploadImage(image)));
    // Must come before the request: a lost reply can't show whether the feedback was filed, so
    // from here on every failure leaves the form locked.
    change({ receiptPending: true });
    await client.submit(text, uploaded);
    change({ ...EMPTY, receiptPending: false, message: '反馈已提交，平台处理后会更新进度并发送站内消息。' });
    // Awaited, so the form stays busy until the list has been read again. It must not reject, as
    // that would report accepted feedback as failed.
    await onAccepted();
  }

  return {
    getSnapshot,
    subscribe,

    edit(input: Partial<FeedbackInput>): void {
      if (isOpen()) change(input);
    },
    // Leaves receiptPending as it is, so emptying the form doesn't unlock submitting.
    discard: (): void => change(EMPTY),

    async chooseImages(): Promise<void> {
      if (!isOpen()) return;
      const room = MAX_IMAGES - getSnapshot().images.length;
      if (room === 0) return say('最多可选择 6 张图片');
      await whileBusy(
        () => addImages(room),
        (failure) => userFacingError(failure, '图片选择失败，请重试', { operation: 'read' }),
      );
    },

    async submit(): Promise<void> {
      const { category, title, body, receiptPending } = getSnapshot();
      if (!isOpen() || receiptPending) return;
      // The trimmed text is both sent and compared with the receipt; the draft keeps what was
      // typed.
      const text = { category, title: title.trim(), body: body.trim() };
      if (!isLongEnough(text) || text.title.length > 160 || text.body.length > 5000) {
        return say('标题需2至160字，详细说明需5至5000字。');
      }
      // The failure sentence reads receiptPending anew, because the value taken above dates from
      // before the send.
      await whileBusy(
        () => send(text),
        (failure) =>
          getSnapshot().receiptPending
            ? feedbackReceiptUnconfirmed
            : userFacingError(failure, '提交失败', { operation: 'write' }),
      );
    },
  };
}

export type FeedbackFormActions = ReturnType<typeof createFeedbackForm>;
