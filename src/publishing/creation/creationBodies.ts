import { activityCreationPayload } from '../../activities/manage/draft/activityEditPayload';
import { isAhead } from '../../core/dateTime';
import { UserInputError } from '../../core/messages/inputErrors';
import { buildAndroidMerchantDeliveryDeclaration } from '../../management/delivery/deliveryDeclaration';
import type { LocalPublishDraft } from '../drafts/localPublishDraft';
import { activityOfForm } from './activityForm';
import { courseInitialDraft } from './course/courseInitialDraft';
import { initialCourseOptions } from './course/courseInitialOptions';
import { assertCandidatePrice } from './creationRelease';
import { activityDelivery, courseDelivery } from './deliveryFacts';

type CreationForm = Omit<LocalPublishDraft, 'paid'>;

export interface PriceRights {
  commerceFeaturesEnabled?: boolean;
  acceptanceSandbox?: boolean;
}

export const arePricesEditable = (rights: PriceRights): boolean =>
  Boolean(rights.commerceFeaturesEnabled || rights.acceptanceSandbox);

/** Whether a form has the least that its submit button asks for. */
export const hasTitleAndBody = ({ title, body }: CreationForm): boolean =>
  title.trim().length >= 2 && body.trim() !== '';

const assertPrice = (priceMinor: number, rights: PriceRights) =>
  assertCandidatePrice(priceMinor, rights.commerceFeaturesEnabled, rights.acceptanceSandbox);

/** A form may stay open for days, and a draft may lie for longer, until the start that they proposed has passed. */
export function assertProposedStart(proposed: string, { startsAt }: CreationForm): void {
  if (startsAt === proposed && !isAhead(startsAt)) throw new UserInputError('请填写未来的活动开始时间');
}

/** The body that publishes a form's activity at once. The first rule that the form breaks is thrown. */
export function activityCreationBody(form: CreationForm, rights: PriceRights) {
  const { merchantDeliveryIntent } = form;
  const activity = activityOfForm(form);
  const payload = activityCreationPayload(activity);
  for (const { priceMinor } of payload.tickets) assertPrice(priceMinor, rights);
  const delivery = activityDelivery(activity);
  const isPaid = delivery.priceMinor > 0;
  if (isPaid && payload.mode !== (merchantDeliveryIntent === 'offline_real_world' ? 'offline' : 'online')) {
    throw new UserInputError('活动形式与收费交付方式不一致，请重新确认');
  }
  const declaration = buildAndroidMerchantDeliveryDeclaration({ ...delivery, merchantDeliveryIntent });
  return { isPaid, body: { ...payload, ...declaration, status: 'published' } };
}

/** The body that saves a form's course overview as a draft. */
export function courseCreationBody(form: CreationForm, communityId: string, rights: PriceRights) {
  const { title, body: description, price, merchantDeliveryIntent } = form;
  const options = form.courseOptions ?? initialCourseOptions();
  const overview = courseInitialDraft({ title, description, price, communityId, options });
  assertPrice(overview.priceMinor, rights);
  const delivery = courseDelivery(overview.priceMinor);
  const declaration = buildAndroidMerchantDeliveryDeclaration({ ...delivery, merchantDeliveryIntent });
  return { isPaid: overview.priceMinor > 0, body: { ...overview, ...declaration } };
}
