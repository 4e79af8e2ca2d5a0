import { testStagePlaces } from './testStagePlaces';

await testStagePlaces(3);
