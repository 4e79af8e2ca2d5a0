import { listOrPageOf } from '../answers';
import { routes } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { dashboardOf, feesOf } from '../world/merchantBooks';
import { managedCommunity } from './communities';

/** The community's id, or a 403 for whoever doesn't manage its finances. */
export const booksOf = (world: World, id: string, account: Account) =>
  managedCommunity(world, id, account, 'finance.manage').id;

/** What a community has earned, and what the platform has charged for it. */
export const financeRoutes = routes({
  'GET /invoices/communities/{id}/finance': ({ params, account }, world) =>
    dashboardOf(world, booksOf(world, params.id, account)),

  'GET /invoices/communities/{id}/platform-fees': (request, world) =>
    listOrPageOf(request, feesOf(world, booksOf(world, request.params.id, request.account))),
});
