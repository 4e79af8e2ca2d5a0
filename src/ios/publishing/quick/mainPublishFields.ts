import { type Checked, is } from '../../../core/shape';

export type MainPublishKind = 'activity' | 'course';

/** The quick form as it's typed. A checked copy has its fields in this order, on which fingerprints rely. */
export const mainPublishFields = is.record({
  title: is.text(0, 200),
  body: is.text(0, 50_000),
  location: is.text(0, 1000),
  startsAt: is.text(0, 100),
  price: is.text(0, 100),
  capacity: is.text(0, 100),
  lessonTitle: is.text(0, 200),
  submitToPlaza: is.boolean,
});
export type MainPublishFields = Checked<typeof mainPublishFields>;

export const unreadableDraft = () => new Error('本机草稿无法读取，请保留原记录并重试');
export const validateFields = (value: unknown) => mainPublishFields.require(value, unreadableDraft);

export const emptyMainPublishFields = (): MainPublishFields => ({
  title: '',
  body: '',
  location: '',
  startsAt: '',
  price: '0',
  capacity: '30',
  lessonTitle: '',
  submitToPlaza: false,
});

export const mainPublishFingerprint = (fields: MainPublishFields): string => JSON.stringify(fields);
