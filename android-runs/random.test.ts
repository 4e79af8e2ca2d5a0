import { androidDriver } from '../random/androidDriver';
import { testWalks } from '../random/testWalks';

testWalks(androidDriver, ['paid-post:1']);
