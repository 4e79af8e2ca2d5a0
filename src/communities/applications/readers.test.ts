import { createSandbox } from '../../../sandbox/sandbox';
import { joinApplicationView } from '../../../sandbox/world/membership';
import { testReader } from '../../core/testing/replies';
import { readApplicationPage } from './createApplicationReads';

const { world } = createSandbox();
const decided = joinApplicationView(world, world.joinApplications[0]!);
const bare = { ...decided, applicantNumericId: null, message: null, reviewReason: null, reviewedAt: null };
const asked = { communityId: decided.communityId, filter: 'all', page: 1, pageSize: 10 } as const;
const pageWith = (item: object) => ({ items: [item], total: 1, page: 1, pageSize: 10 });

testReader(
  'a page of applications',
  (reply) => readApplicationPage(reply, asked),
  pageWith(decided),
  pageWith(bare),
);
