/*
 * Plays WeChat for payments and shared cards, with world.cashier as the shared state. The app
 * posts a payment request or a card and gets the id of an opening or a share; it asks for the
 * answer under that id, while the page posts a decision to the same id. Orders can also be paid
 * directly by their prepayId. Further routes show the whole state to the page and let it change
 * how the phone behaves.
 */
import { readFileSync } from 'node:fs';
import path from 'node:path';

import { WECHAT_APP_ID } from '../../src/core/settings';
import { found } from '../answers';
import { SANDBOX_BASE } from '../hosts';
import { htmlPage, openRoutes, refuse, under } from '../route';
import type { World } from '../world';
import { type Decision, DECISIONS } from '../world/cashier';
import { isShareDecision } from '../world/shares';

/**
 * The id may come straight from a body, hence the unknown type. The strict comparison means that a
 * value which isn't text finds no order.
 */
function orderOf({ cashier }: World, prepayId: unknown) {
  const order = cashier.orders.find((one) => one.prepayId === prepayId);
  return found(order, 'ORDER_NOT_FOUND', 'WeChat knows no such order.');
}

function openingOf({ cashier }: World, id: string) {
  const opening = cashier.openings.find((one) => one.id === id);
  return found(opening, 'OPENING_NOT_FOUND', 'WeChat was not opened for this.');
}

function shareOf({ cashier }: World, id: string) {
  const share = cashier.shares.all.find((one) => one.id === id);
  return found(share, 'SHARE_NOT_FOUND', 'WeChat was given no such card.');
}

/** How the app is registered with WeChat. No key signs the browser phone, so its digests are made up. */
const SHARING_BINDING = {
  packageName: 'com.zentrova.community',
  appId: WECHAT_APP_ID,
  certificateSha256: '5a'.repeat(32),
  wechatSignatureMd5: '5a'.repeat(16),
};

/**
 * The opening route demands these names exactly. It checks that they are there, not whether the
 * sign fits the other values.
 */
const REQUEST_FIELDS = ['appId', 'partnerId', 'prepayId', 'packageValue', 'nonceStr', 'timeStamp', 'sign'];

/** WeChat: what the phone's module asks of it, and the page where a person decides. */
export const cashierRoutes = under(
  SANDBOX_BASE,
  openRoutes({
    'GET /cashier': () => htmlPage(readFileSync(path.join(import.meta.dirname, '../cashier.html'), 'utf8')),

    'GET /cashier/state': (_, { cashier }) => ({
      phone: cashier.phone,
      appFirst: cashier.appFirst,
      notifies: cashier.notifies,
      payments: cashier.payments,
      refusedPayments: cashier.refusedPayments,
      orders: cashier.orders,
      openings: cashier.openings.map(({ id, order, decision }) => ({
        id,
        prepayId: order.prepayId,
        decision,
      })),
      shares: cashier.shares.all.map(({ id, card, decision }) => ({ id, card, decision })),
    }),

    'POST /cashier/state': ({ body }, { cashier }) => {
      // This is a partial update: a switch that is missing or isn't a boolean keeps its value, and
      // other names in the body are ignored.
      for (const name of ['appFirst', 'notifies'] as const) {
        if (typeof body[name] === 'boolean') cashier[name] = body[name];
      }
      for (const name of ['installed', 'paymentSupported'] as const) {
        if (typeof body[name] === 'boolean') cashier.phone[name] = body[name];
      }
    },

    'GET /cashier/phone': (_, { cashier }) => cashier.phone,

    'POST /cashier/openings': ({ body }, world) => {
      // An empty text counts as missing, as does a number, so timeStamp has to be sent as text.
      const complete = REQUEST_FIELDS.every((name) => typeof body[name] === 'string' && body[name]);
      // Once all seven names are known to be there, an equal count rules out extra ones: a body
      // with the seven fields and an eighth has length 8 and is refused.
      if (!complete || Object.keys(body).length !== REQUEST_FIELDS.length) {
        throw refuse(400, 'INVALID_REQUEST', 'WeChat takes exactly the seven fields of a payment.');
      }
      return { id: world.cashier.open(orderOf(world, body.prepayId)).id };
    },

    /** Answers when the member comes back, if ever. */
    'GET /cashier/openings/{id}': ({ params }, world) => openingOf(world, params.id).answer,

    'POST /cashier/openings/{id}': ({ params, body }, world) => {
      // The cast only satisfies the type of includes; it is this test that makes the one below
      // true.
      if (!DECISIONS.includes(body.decision as Decision)) {
        throw refuse(400, 'UNKNOWN_DECISION', DECISIONS.join());
      }
      world.cashier.decide(openingOf(world, params.id), body.decision as Decision);
    },

    'POST /cashier/orders/{prepayId}/pay': ({ params }, world) =>
      world.cashier.pay(orderOf(world, params.prepayId)),

    'GET /cashier/phone/sharing': (_, { cashier }) => ({
      ready: cashier.phone.ready,
      installed: cashier.phone.installed,
      callbackVerified: true,
      sessionSupported: true,
      timelineSupported: true,
      binding: SHARING_BINDING,
    }),

    'POST /cashier/shares': ({ body: { title, description, url, scene } }, { cashier }) => {
      const hasTexts =
        typeof title === 'string' && typeof description === 'string' && typeof url === 'string';
      // Past this check the four values have their narrow types, which shares.open gets without a
      // cast.
      if (!hasTexts || (scene !== 'session' && scene !== 'timeline')) {
        throw refuse(400, 'INVALID_REQUEST', 'WeChat takes a title, a description, an address and a scene.');
      }
      // Only the four checked fields are passed on, so anything else in the body doesn't end up on
      // the card.
      return { id: cashier.shares.open({ title, description, url, scene }).id };
    },

    'GET /cashier/shares/{id}': ({ params }, world) => shareOf(world, params.id).answer,

    'POST /cashier/shares/{id}': ({ params, body: { decision } }, world) => {
      // The message lists the decisions by hand, so a new one has to be added here as well.
      if (!isShareDecision(decision)) throw refuse(400, 'UNKNOWN_DECISION', 'send,cancel,fail,get lost');
      world.cashier.shares.decide(shareOf(world, params.id), decision);
    },
  }),
);
