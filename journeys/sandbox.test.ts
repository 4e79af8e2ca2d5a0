/*
 * Checks the sandbox's own lost replies, on which other journeys rely, with bare requests from the
 * phone's page.
 */
import { expect, test } from 'vitest';

import { PRODUCTION_API_BASE } from '../src/core/settings';
import { startPhone } from './phone';

const phone = startPhone();

/**
 * Gives the status, or 'lost' when the fetch fails without any reply.
 */
function post(path: string) {
  return phone.page.evaluate(
    (url) =>
      fetch(url, { method: 'POST', headers: { 'content-type': 'application/json' }, body: '{}' }).then(
        ({ status }) => status,
        () => 'lost',
      ),
    PRODUCTION_API_BASE + path,
  );
}

test('a write whose reply is lost reaches the sandbox once, on a used connection too', async () => {
  const { faults, sent } = phone.sandbox;
  // An empty body is refused, but this leaves a connection that the next requests can use.
  expect(await post('/auth/otp/request')).toBe(422);
  for (const lost of ['before', 'after'] as const) {
    faults.once('POST /auth/otp/request', { lost });
    expect(await post('/auth/otp/request')).toBe('lost');
  }
  // One refused and two lost make three. A browser may resend by itself when a used connection
  // breaks, which would show here as more.
  expect(sent('POST /auth/otp/request')).toHaveLength(3);
});
