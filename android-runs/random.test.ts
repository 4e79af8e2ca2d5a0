import { androidDriver } from '../random/androidDriver';
import { testWalks } from '../random/testWalks';

testWalks(androidDriver, ['paid-post:2', 'feedback:3', 'management-moderation:1', 'management-post:1']);
