import { expect, test } from 'vitest';

import { canCancel, readOwnRegistration, showsCheckinCode } from './ownRegistration';

const tomorrow = new Date(Date.now() + 86_400_000).toISOString();

test.each([
  ['waitlisted', 0, tomorrow, { code: false, cancel: true }],
  ['confirmed', 0, tomorrow, { code: true, cancel: true }],
  ['confirmed', 1, tomorrow, { code: true, cancel: false }],
  ['confirmed', undefined, tomorrow, { code: true, cancel: false }],
  ['confirmed', 0, '2020-01-01T00:00:00Z', { code: true, cancel: false }],
  ['confirmed', 0, 'soon', { code: true, cancel: false }],
  ['checked_in', 0, tomorrow, { code: true, cancel: false }],
  ['attended', 0, tomorrow, { code: false, cancel: false }],
])('%s for %s fen, starting %s', (status, amountMinor, startsAt, offers) => {
  const registration = readOwnRegistration({ id: 'r', status, amountMinor, checkinCode: 'A1' });
  const cancel = canCancel(registration, { id: 'a', title: '', location: '', startsAt });
  expect({ code: showsCheckinCode(registration), cancel }).toEqual(offers);
});
