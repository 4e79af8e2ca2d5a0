/*
 * Plays the App Store on top of world.appStore, which holds the products, sheets and charges. A
 * purchase starts with a posted order that opens a sheet; a decision is then posted to that sheet,
 * and a sheet left pending can still be approved later. The resulting charges are listed until and
 * after the app marks them as finished. The page and its styles are served from files next to the
 * routes folder.
 */
import { readFileSync } from 'node:fs';
import path from 'node:path';

import { is } from '../../src/core/shape';
import { found } from '../answers';
import { SANDBOX_BASE } from '../hosts';
import { htmlPage, openRoutes, refuse, Reply, under } from '../route';
import type { World } from '../world';
import { STORE_DECISIONS } from '../world/appStore';

const storeOrder = is.record({
  productId: is.string,
  type: is.oneOf(['in-app', 'subs']),
  appAccountToken: is.optional(is.string),
  obfuscatedAccountId: is.optional(is.string),
});
/**
 * The file is read anew for each request, so an edited page shows without a restart.
 */
const fileText = (name: string) => readFileSync(path.join(import.meta.dirname, '..', name), 'utf8');
const invalid = () => refuse(400, 'INVALID_REQUEST', 'The store does not understand this.');

function sheetOf({ appStore }: World, id: string) {
  const sheet = appStore.sheets.find((one) => one.id === id);
  return found(sheet, 'SHEET_NOT_FOUND', 'The store was not opened for this.');
}

/** The App Store: what the phone's port asks of it, and the page where a person decides. */
export const appStoreRoutes = under(
  SANDBOX_BASE,
  openRoutes({
    'GET /store': () => htmlPage(fileText('store.html')),

    /** The cashier has the same look. */
    'GET /counter.css': () => new Reply(200, fileText('counter.css'), { 'content-type': 'text/css' }),

    'GET /store/products': (_, { appStore }) => appStore.products,

    'GET /store/charges': (_, { appStore }) => appStore.charges,

    'POST /store/charges/{id}/finish': ({ params }, { appStore }) => {
      // A repeated call only sets finished to true again; an unknown id is refused by found before
      // the assignment.
      const charge = appStore.charges.find(({ transaction }) => transaction.id === params.id);
      found(charge, 'TRANSACTION_NOT_FOUND', 'The store knows no such transaction.').finished = true;
    },

    'GET /store/sheets': (_, { appStore }) =>
      appStore.sheets.map(({ id, product, decision, charged }) => ({ id, product, decision, charged })),

    'POST /store/sheets': ({ body }, { appStore }) => {
      // The shape is checked first, so a malformed order gives INVALID_REQUEST and a well-formed
      // one for an unknown product gives PRODUCT_NOT_FOUND. No sheet is opened in either case.
      const order = storeOrder.require(body, invalid);
      const product = appStore.products.find(({ id }) => id === order.productId);
      return {
        id: appStore.open(order, found(product, 'PRODUCT_NOT_FOUND', 'The store does not sell this.')).id,
      };
    },

    /** Answers when the sheet closes, if ever. */
    'GET /store/sheets/{id}': ({ params }, world) => sheetOf(world, params.id).answer,

    'POST /store/sheets/{id}': ({ params, body }, world) =>
      world.appStore.decide(
        sheetOf(world, params.id),
        is.oneOf(STORE_DECISIONS).require(body.decision, invalid),
      ),

    'POST /store/sheets/{id}/approve': ({ params }, world) => {
      const sheet = sheetOf(world, params.id);
      // Only a pending sheet that isn't charged yet leads to a charge. For other sheets the call
      // quietly does nothing.
      if (sheet.decision === 'leave pending' && !sheet.charged) world.appStore.charge(sheet);
    },
  }),
);
