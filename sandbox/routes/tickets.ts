import { refuse } from '../route';
import { goods } from '../world/goods';
import { confirmRegistration } from '../world/registrations';
import { publishedActivity } from './activities';
import { ownRegistration } from './registrations';

// What is sold is the seat that a registration holds, at the price that it was reserved for.
goods.add('activity_registration', {
  offer({ account, body }, world) {
    const registration = ownRegistration(world, account, String(body.subjectId));
    const { id, status, amountMinor, paymentExpiresAt, activityId, ticketTypeId } = registration;
    if (status !== 'pending_payment' || Date.parse(paymentExpiresAt ?? '') <= world.now()) {
      throw refuse(409, 'PRODUCT_UNAVAILABLE', '该报名当前不能付款');
    }
    const { title, communityId, tickets } = publishedActivity(world, activityId);
    const ticket = tickets.find((one) => one.id === ticketTypeId);
    return {
      subjectId: id,
      subjectTitle: ticket ? `${title} · ${ticket.name}` : title,
      communityId,
      priceMinor: amountMinor,
      deliver({ order }) {
        // Money for a seat that has gone in the meantime is sent back.
        if (registration.status === 'pending_payment') confirmRegistration(world, registration);
        else order.status = 'refunded';
      },
    };
  },
});
