import { useState } from 'react';

import { useOperation } from '../../../core/currentness/useOperation';
import { hoursAfter } from '../../../core/dateTime';
import { mobileBusinessStatus, mobileErrorMessage } from '../../../core/messages/mobileErrorMessage';
import {
  requireSandboxAcceptance,
  useOptionalFullSandboxAcceptance,
} from '../../../core/release/useOptionalFullSandboxAcceptance';
import { serverNow } from '../../../core/serverClock';
import type { MerchantDeliveryIntent } from '../../../management/delivery/deliveryDeclaration';
import { useAndroidPendingChanges } from '../../../navigation/useAndroidPendingChanges';
import { type ActivityForm, changedActivityForm } from '../../../publishing/creation/activityForm';
import {
  activityCreationBody,
  arePricesEditable,
  assertProposedStart,
  type PriceRights,
} from '../../../publishing/creation/creationBodies';
import { useAndroidAuthoringCreation } from '../../../publishing/creation/useAndroidAuthoringCreation';
import type { LocalPublishDraft } from '../../../publishing/drafts/localPublishDraft';
import { useAndroidLocalPublishDraft } from '../../../publishing/drafts/useAndroidLocalPublishDraft';
import { holdsInput } from '../../../publishing/form/publishFields';
import type { ActivityDraft } from '../draft/activityDraft';

export interface ActivityCreationHost extends PriceRights {
  accountId: string;
  token: string;
  communityId: string;
  /** Sets the workspace's status line. */
  say: (message: string, failed?: boolean) => void;
  /** Reads the list again. */
  onCreated: () => unknown;
}

type Input = ActivityForm & Pick<LocalPublishDraft, 'merchantDeliveryIntent'>;

export type ActivityCreation = ReturnType<typeof useActivityCreation>;

/** The keys stand in the order of the publish tab's form, also after a restore, because drafts are compared as text. */
function deviceDraft(input: Input): LocalPublishDraft {
  const { activityOptions, title, body, location, startsAt, price, capacity, merchantDeliveryIntent } = input;
  return {
    ...(activityOptions && { activityOptions }),
    title,
    body,
    assets: [],
    location,
    startsAt,
    price,
    capacity,
    lessonTitle: '',
    submitToPlaza: false,
    merchantDeliveryIntent,
    paid: { enabled: false, body: '', price: '' },
  };
}

function untouched(startsAt: string): { input: Input; proposedStart: string } {
  const texts = { title: '', body: '', location: '', price: '0', capacity: '30' };
  return { input: { ...texts, startsAt, merchantDeliveryIntent: null }, proposedStart: startsAt };
}

/** The workspace holds this, so that the input stays while an activity is shown in place of the form. */
export function useActivityCreation(host: ActivityCreationHost) {
  const { accountId, token, communityId, say } = host;
  const [{ input, proposedStart }, setForm] = useState(() => untouched(hoursAfter(serverNow(), 48)));
  const change = (next: (typed: Input) => Input) => setForm((form) => ({ ...form, input: next(form.input) }));
  const reset = () => setForm((form) => untouched(form.input.startsAt));
  const draft = deviceDraft(input);
  const fingerprint = JSON.stringify(draft);
  const hasInput = holdsInput({ ...draft, startBaseline: proposedStart }, 'activity');

  const owner = { accountId, communityId, kind: 'activity' } as const;
  const local = useAndroidLocalPublishDraft({
    enabled: true,
    ...owner,
    sessionKey: token,
    currentDraft: draft,
    hasInput,
    onRestore: (restored) => setForm({ input: restored, proposedStart: restored.startsAt }),
  });
  const journal = useAndroidAuthoringCreation({ active: true, ...owner, token });
  const acceptance = useOptionalFullSandboxAcceptance();
  const sentenceFor = (error: unknown) => mobileErrorMessage(error, '活动创建失败');
  const { run, busy: creating } = useOperation([accountId, communityId, token], {
    sentenceFor,
    followsForeground: false,
  });
  const isWorking = creating || journal.busy || local.busy;
  const editable = !isWorking && !journal.record;
  useAndroidPendingChanges(
    'manageActivities',
    hasInput && !local.isSaved(draft),
    reset,
    isWorking,
    // What has been sent is in its record.
    journal.record ? undefined : local.keep,
  );

  async function create(): Promise<void> {
    assertProposedStart(proposedStart, draft);
    const { body, isPaid } = activityCreationBody(draft, host);
    if (host.acceptanceSandbox && isPaid) {
      requireSandboxAcceptance(acceptance).simulateAction('活动经营创建与交付分类');
      say('收费活动已在本机沙箱模拟创建；未写入生产活动、报名、订单或资产数据。');
      return reset();
    }
    const created = await journal.submit(body);
    if (!created) return;
    // The draft on the phone can be cleared only while the form still equals it.
    await local.clear();
    say(`活动创建结果已确认，当前状态：${mobileBusinessStatus('activity', created.status)}。`);
    reset();
    await host.onCreated();
  }

  return {
    scopeKey: [accountId, communityId, token].join(':'),
    pricesEditable: arePricesEditable(host),
    draft,
    fingerprint,
    hasInput,
    editable,
    creating,
    local,
    journal,
    reset,
    edit: (changes: Partial<ActivityDraft>) => {
      if (editable) change((typed) => ({ ...typed, ...changedActivityForm(typed, changes) }));
    },
    declare: (merchantDeliveryIntent: MerchantDeliveryIntent) =>
      change((typed) => ({ ...typed, merchantDeliveryIntent })),
    create: () =>
      run(() => {
        say('');
        return create().catch((error: unknown) => say(sentenceFor(error), true));
      }),
  };
}
