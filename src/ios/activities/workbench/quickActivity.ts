import { hoursAfter, isDateTime } from '../../../core/dateTime';
import { ensure } from '../../../core/ensure';
import { serverNow } from '../../../core/serverClock';

export type QuickForm = ReturnType<typeof newQuickForm>;

export const UNTITLED = { title: '', description: '', location: '' };

export const newQuickForm = () => ({
  ...UNTITLED,
  start: hoursAfter(serverNow(), 7 * 24),
  price: '0',
  capacity: '30',
});

/** An offline activity of three hours with one ticket, published at once. */
export function quickActivityBody({ title, description, location, ...typed }: QuickForm) {
  const start = Date.parse(typed.start);
  const price = Number(typed.price);
  const capacity = Number(typed.capacity);
  ensure(isDateTime(typed.start) && [price, capacity].every(Number.isFinite), '活动创建失败');

  return {
    title,
    description,
    mode: 'offline',
    location,
    startsAt: hoursAfter(start, 0),
    endsAt: hoursAfter(start, 3),
    registrationEndsAt: hoursAfter(start, -2),
    waitlistEnabled: true,
    status: 'published',
    tickets: [{ name: price > 0 ? '标准票' : '免费参与票', priceMinor: Math.round(price * 100), capacity }],
  };
}
