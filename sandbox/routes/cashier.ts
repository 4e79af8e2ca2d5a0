import { readFileSync } from 'node:fs';
import path from 'node:path';

import { found } from '../answers';
import { htmlPage, openRoutes, refuse } from '../route';
import type { World } from '../world';
import { type Decision, DECISIONS } from '../world/cashier';

function orderOf({ cashier }: World, prepayId: unknown) {
  const order = cashier.orders.find((one) => one.prepayId === prepayId);
  return found(order, 'ORDER_NOT_FOUND', 'WeChat knows no such order.');
}

function openingOf({ cashier }: World, id: string) {
  const opening = cashier.openings.find((one) => one.id === id);
  return found(opening, 'OPENING_NOT_FOUND', 'WeChat was not opened for this.');
}

const REQUEST_FIELDS = ['appId', 'partnerId', 'prepayId', 'packageValue', 'nonceStr', 'timeStamp', 'sign'];

/** WeChat: what the phone's module asks of it, and the page where a person decides. */
export const cashierRoutes = openRoutes({
  'GET /cashier': () => htmlPage(readFileSync(path.join(import.meta.dirname, '../cashier.html'), 'utf8')),

  'GET /cashier/state': (_, { cashier }) => ({
    phone: cashier.phone,
    appFirst: cashier.appFirst,
    notifies: cashier.notifies,
    payments: cashier.payments,
    refusedPayments: cashier.refusedPayments,
    orders: cashier.orders,
    openings: cashier.openings.map(({ id, order, decision }) => ({ id, prepayId: order.prepayId, decision })),
  }),

  'POST /cashier/state': ({ body }, { cashier }) => {
    for (const name of ['appFirst', 'notifies'] as const) {
      if (typeof body[name] === 'boolean') cashier[name] = body[name];
    }
    for (const name of ['installed', 'paymentSupported'] as const) {
      if (typeof body[name] === 'boolean') cashier.phone[name] = body[name];
    }
  },

  'GET /cashier/phone': (_, { cashier }) => cashier.phone,

  'POST /cashier/openings': ({ body }, world) => {
    const complete = REQUEST_FIELDS.every((name) => typeof body[name] === 'string' && body[name]);
    if (!complete || Object.keys(body).length !== REQUEST_FIELDS.length) {
      throw refuse(400, 'INVALID_REQUEST', 'WeChat takes exactly the seven fields of a payment.');
    }
    return { id: world.cashier.open(orderOf(world, body.prepayId)).id };
  },

  /** Answers when the member comes back, if ever. */
  'GET /cashier/openings/{id}': ({ params }, world) => openingOf(world, params.id).answer,

  'POST /cashier/openings/{id}': ({ params, body }, world) => {
    if (!DECISIONS.includes(body.decision as Decision)) {
      throw refuse(400, 'UNKNOWN_DECISION', DECISIONS.join());
    }
    world.cashier.decide(openingOf(world, params.id), body.decision as Decision);
  },

  'POST /cashier/orders/{prepayId}/pay': ({ params }, world) =>
    world.cashier.pay(orderOf(world, params.prepayId)),
});
