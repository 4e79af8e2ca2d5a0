/*
 * Lays states, registration questions and seat counts over activities that already exist, finding
 * each by its title. The objects are changed in place and nothing is returned, so the activities
 * must be there before this runs, and a later change to the same field wins. Times are counted in
 * hours from the given now, which keeps the scenes equally fresh whenever the world starts.
 */
import type { Activity, RegistrationField } from './activities';
import { HOUR_MS, timeText } from './time';

/**
 * The rest is spread last, so it can replace the defaults: optional, no placeholder, no options.
 */
const question = (
  key: string,
  label: string,
  type: RegistrationField['type'],
  rest: Partial<RegistrationField>,
): RegistrationField => ({ key, label, type, required: false, placeholder: '', options: [], ...rest });

/** What the communities' texts can't say: states, questions, and seats that are nearly or all taken. */
export function addParticulars(titled: (title: string) => Activity, now: number): void {
  // Object.assign hands back the activity itself, so a caller can go on with its tickets.
  const change = (title: string, changes: Partial<Activity>) => Object.assign(titled(title), changes);
  const leaveSeats = (title: string, remaining: number) => {
    // The number applies to each kind of ticket: with two kinds, a remaining of 1 leaves two
    // seats.
    for (const ticket of titled(title).tickets) ticket.remaining = remaining;
  };
  const hoursFromNow = (hours: number) => timeText(now + hours * HOUR_MS);

  for (const [title, status] of [
    ['春天的诗歌朗读会', 'draft'],
    ['和译者聊一下午', 'pending_review'],
    ['书店通宵夜', 'rejected'],
  ] as const) {
    // An activity in these states isn't open for registration, so its full capacity is put back.
    for (const ticket of change(title, { status }).tickets) ticket.remaining = ticket.capacity;
  }
  change('书架整理志愿日', { isListed: false });
  // As the oldest, it's the one that its organisers find on the second page.
  change('给孩子读一本图画书', { createdAt: hoursFromNow(-60 * 24) });
  change('一卷散步', { status: 'postponed' });
  change('老卤分家', { status: 'cancelled' });
  change('急救站志愿者招募', { status: 'registration_closed' });
  // It's over, and nobody has confirmed that yet.
  change('冬日旧书市集', { status: 'registration_closed' });
  // Only the deadline moves here; the status is left alone, so registration is over by the clock
  // alone.
  change('阳台巡诊', { registrationEndsAt: hoursFromNow(-3) });
  // It began 12 minutes ago (0.2 hours) and has 48 minutes to go, an hour in all.
  change('线上一起做饭：二十分钟晚餐', {
    status: 'ongoing',
    registrationEndsAt: hoursFromNow(-2),
    startsAt: hoursFromNow(-0.2),
    endsAt: hoursFromNow(0.8),
  });

  leaveSeats('冬日旧书市集', 279);
  leaveSeats('去菜场认菜', 1);
  leaveSeats('清晨湿地观鸟', 0);
  leaveSeats('老城走读：只走小路', 0);
  leaveSeats('闭着眼睛喝六杯', 0);
  leaveSeats('周末结对', 0);
  // Sold out and without a waitlist, unlike the other sold-out ones, whose waitlist setting isn't
  // touched here.
  change('周末结对', { waitlistEnabled: false });

  change('北坡环线新手队', {
    registrationFields: [
      question('experience', '走过的最长路线', 'radio', {
        required: true,
        options: ['第一次', '十公里以内', '十公里以上'],
      }),
      question('gear', '需要借用的装备', 'checkbox', { options: ['登山杖', '头灯', '雨衣'] }),
      question('contact', '紧急联系人', 'text', { required: true, placeholder: '称呼和电话' }),
      question('remarks', '想告诉领队的事', 'textarea', { placeholder: '旧伤、过敏，或者别的' }),
    ],
  });
  change('线下急救演练', {
    registrationFields: [question('trained', '以前学过急救吗', 'select', { options: ['学过', '没学过'] })],
  });
}
