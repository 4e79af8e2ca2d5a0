import { initialActivityCreationOptions } from '../../activities/manage/draft/activityCreationOptions';
import { hoursAfter } from '../../core/dateTime';
import { isSameJsonText } from '../../core/json';
import { serverNow } from '../../core/serverClock';
import { initialCourseOptions } from '../creation/course/courseInitialOptions';
import type { LocalPublishDraft, PublishKind } from '../drafts/localPublishDraft';

/** What is typed into the publish form. The paid part of a post has a holder of its own. */
export interface PublishFields extends Omit<LocalPublishDraft, 'paid'> {
  /** The start time that doesn't count as input. */
  startBaseline: string;
}

export const emptyFields = (startsAt = hoursAfter(serverNow(), 48)): PublishFields => ({
  title: '',
  body: '',
  assets: [],
  location: '',
  startsAt,
  startBaseline: startsAt,
  price: '0',
  capacity: '30',
  lessonTitle: '',
  submitToPlaza: false,
  merchantDeliveryIntent: null,
});

/** Drafts are compared as text, so this order of keys must stay. */
export function draftOf(
  fields: PublishFields,
  kind: PublishKind,
  paid: LocalPublishDraft['paid'],
): LocalPublishDraft {
  const { activityOptions, courseOptions, title, body, assets, location, startsAt, price, capacity } = fields;
  const { lessonTitle, submitToPlaza, merchantDeliveryIntent } = fields;
  return {
    ...(kind === 'activity' && activityOptions && { activityOptions }),
    title,
    body,
    assets,
    location,
    startsAt,
    price,
    capacity,
    lessonTitle,
    submitToPlaza,
    merchantDeliveryIntent,
    paid,
    ...(courseOptions && { courseOptions }),
  };
}

const PLAIN_FIELDS = [
  'title',
  'body',
  'location',
  'startsAt',
  'price',
  'capacity',
  'lessonTitle',
  'submitToPlaza',
  'merchantDeliveryIntent',
] as const;

const differs = (options: object | undefined, initial: object) =>
  options !== undefined && !isSameJsonText(options, initial);

export function holdsInput(fields: PublishFields, kind: PublishKind): boolean {
  const { assets, courseOptions, activityOptions, startBaseline } = fields;
  const empty = emptyFields(startBaseline);
  return (
    PLAIN_FIELDS.some((name) => fields[name] !== empty[name]) ||
    assets.length > 0 ||
    differs(courseOptions, initialCourseOptions()) ||
    (kind === 'activity' && differs(activityOptions, initialActivityCreationOptions(startBaseline)))
  );
}
