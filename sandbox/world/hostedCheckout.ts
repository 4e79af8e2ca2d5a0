import { idOf } from '../ids';
import { addToWorld, type World } from '../world';
import type { Sale } from './payments';

declare module '../world' {
  interface World {
    /** With `isDevelopment`, a new order comes with a token that confirms it without any money. */
    hostedCheckout: { isDevelopment: boolean };
  }
}

addToWorld('hostedCheckout', () => ({ isDevelopment: false }));

export const confirmTokenOf = ({ commercePayment }: Sale, { hostedCheckout }: World) =>
  hostedCheckout.isDevelopment ? idOf(`confirm ${commercePayment.id}`) : null;

/** The reply to an order that is paid at the hosted checkout. */
export const orderIntentView = (sale: Sale, world: World) => ({
  order: sale.order,
  payment: {
    ...sale.commercePayment,
    clientPayload: {},
    developmentConfirmToken: confirmTokenOf(sale, world),
  },
});
