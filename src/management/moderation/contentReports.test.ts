import { normalizePage } from '../../core/paging/pages';
import { testReader } from '../../core/testing/replies';
import { readContentReports } from './contentReports';

testReader('the reports', (reply) => normalizePage(readContentReports(reply)).items, {
  items: [
    {
      id: '1',
      status: 'submitted',
      targetType: 'post',
      targetId: 'p',
      reporterUserId: 'u',
      reason: '剧透',
      detail: '',
    },
  ],
});
