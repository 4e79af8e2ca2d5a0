import type { Sandbox } from '../../../sandbox/sandbox';

/** A ticket of 45 yuan that `lin` doesn't hold, as the page shows it and as she wishes for it. */
export function ticketOnSale({ world }: Pick<Sandbox, 'world'>, token: string) {
  const account = world.accounts.lin;
  const activity = world.activities.titled('方言录音志愿者培训');
  world.merchants.open(world.communities.oldtown);
  const ticket = Object.assign(activity.tickets[0]!, { name: '学员票', priceMinor: 4500, remaining: 5 });
  const { id: activityId, communityId } = activity;
  const attendee = { attendeeName: '林晓', attendeePhone: ' 13912345678 ', answers: {} };
  return {
    account,
    activity,
    ticket,
    attendee,
    onPage: { accountId: account.id, token, activityId, communityId, ticketId: ticket.id, amountMinor: 4500 },
    wish: { ticketId: ticket.id, expectedAmountMinor: 4500, ...attendee },
  };
}
