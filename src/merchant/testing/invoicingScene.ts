/*
 * Builds the ports, session and storage with which invoicing is tested against the sandbox.
 * invoicingScene signs an owner in and hands back the live objects behind the ports, so a test can
 * change conditions midway: end the session's currency, take capabilities away or act right after
 * a write. setupOf finds the invoice setup of a community and throws if there is no merchant.
 */
import { connectSandbox } from '../../core/testing/sandbox';
import type { Sandbox } from '../../../sandbox/sandbox';
import type { Community } from '../../../sandbox/world/communities';
import { merchantPorts } from '../merchantPorts';
import type { InvoicingPorts } from '../invoicing/invoicingPorts';

export function setupOf({ world }: Pick<Sandbox, 'world'>, community: Community = world.communities.reading) {
  const merchant = world.merchants.of(community.id);
  if (!merchant) throw new Error(`${community.name} has no merchant.`);
  return world.invoiceSetups.of(merchant);
}

/** The owner of a merchant, signed in: one whose invoicing is ready, or one who has done nothing yet. */
export async function invoicingScene(stage: 'ready' | 'unbound' = 'ready') {
  const sandbox = connectSandbox();
  const { accounts, communities } = sandbox.world;
  const [account, community] =
    stage === 'ready' ? [accounts.lin, communities.reading] : [accounts.chen, communities.hiking];
  const session = { accountId: account.id, communityId: community.id, token: await sandbox.signIn(account) };
  const stored = new Map<string, string>();
  // The ports ask through a closure, so setting `stay.isCurrent` to false takes effect in ports
  // already handed out.
  const stay = { isCurrent: true };
  const ports: InvoicingPorts = {
    ...merchantPorts(session, () => stay.isCurrent),
    storage: {
      // A missing key reads as null, while a stored empty string stays an empty string.
      read: async (key) => stored.get(key) ?? null,
      write: async (key, text) => void stored.set(key, text),
      remove: async (key) => void stored.delete(key),
    },
  };

  function revoke(...lost: string[]): void {
    for (const member of community.members.filter(({ accountId }) => accountId === account.id)) {
      // Assigns a new list instead of editing the old one. The session and its token stay as they
      // were; only the member's capabilities shrink.
      member.capabilities = member.capabilities.filter((capability) => !lost.includes(capability));
    }
  }

  /** Lets something happen right after each write to the phone's storage. */
  function afterStoring(happen: () => void): void {
    // Replaces the write on the same storage object. The text is already stored when `happen`
    // runs, and the caller's promise settles afterwards. A second call replaces the first callback
    // instead of adding to it.
    ports.storage.write = async (key, text) => {
      stored.set(key, text);
      happen();
    };
  }

  return {
    ...sandbox,
    session,
    ports,
    stored,
    stay,
    setup: setupOf(sandbox, community),
    revoke,
    afterStoring,
  };
}

export type InvoicingScene = Awaited<ReturnType<typeof invoicingScene>>;
