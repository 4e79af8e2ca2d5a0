import {
  initialActivityCreationOptions,
  pickActivityCreationOptions,
} from '../../activities/manage/draft/activityCreationOptions';
import type { ActivityDraft } from '../../activities/manage/draft/activityDraft';
import type { LocalPublishDraft } from '../drafts/localPublishDraft';

/** The part of a creation form that an activity is made from. */
export type ActivityForm = Pick<
  LocalPublishDraft,
  'activityOptions' | 'title' | 'body' | 'location' | 'startsAt' | 'price' | 'capacity'
>;

/** Until any field is edited, the end and the end of registration follow the start. */
export function activityOfForm(form: ActivityForm): ActivityDraft {
  const { title, body: description, location, startsAt } = form;
  const options = form.activityOptions ?? initialActivityCreationOptions(startsAt, form.price, form.capacity);
  return { title, description, location, startsAt, ...options };
}

export function changedActivityForm(form: ActivityForm, changes: Partial<ActivityDraft>): ActivityForm {
  const activity = { ...activityOfForm(form), ...changes };
  const { title, description: body, location, startsAt } = activity;
  const { price = '0', capacity = '30' } = activity.tickets[0] ?? {};
  const activityOptions = pickActivityCreationOptions(activity);
  return { activityOptions, title, body, location, startsAt, price, capacity };
}
