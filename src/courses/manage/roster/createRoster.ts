import { notifySessionExpiredFromExternal } from '../../../core/api';
import { createViewState } from '../../../core/createViewState';
import { createLatestRequest } from '../../../core/currentness/createLatestRequest';
import { mobileErrorMessage } from '../../../core/messages/mobileErrorMessage';
import { appLifecycle } from '../../../platform/appLifecycle';
import { isInForeground } from '../../../platform/foreground';
import type { CourseLearnerPage } from './courseLearnerPage';
import { createCourseLearnerPageClient, type RosterPorts } from './createCourseLearnerPageClient';

const PAGE_SIZE = 10;

interface RosterState {
  shown: CourseLearnerPage | null;
  expandedId: string | null;
  loading: boolean;
  message: string;
}

/** One page of learners at a time. It's hidden whenever the app leaves, and read again when the app is back. */
export function createRoster(ports: RosterPorts) {
  const hidden = { shown: null, expandedId: null, loading: false };
  const { getSnapshot, subscribe, change } = createViewState<RosterState>({ ...hidden, message: '' });
  const reading = createLatestRequest();
  let isOpen = false;
  let lastPage = 1;
  const isInView = () => isOpen && isInForeground();
  const isCurrent = () => isInView() && ports.isCurrent();

  async function load(page = lastPage): Promise<void> {
    if (!isInView()) return;
    const signal = reading.begin();
    change({ ...hidden, loading: true, message: '' });
    try {
      const onSessionExpired = ports.onSessionExpired ?? notifySessionExpiredFromExternal;
      const client = createCourseLearnerPageClient({ ...ports, isCurrent, onSessionExpired });
      const shown = await client.page(page, PAGE_SIZE, signal);
      if (signal.aborted) return;
      lastPage = shown.page;
      change({ shown, loading: false });
    } catch (failure) {
      if (signal.aborted) return;
      change({ loading: false, message: mobileErrorMessage(failure, '暂时无法加载学员名单') });
    }
  }

  function toggle(page: CourseLearnerPage, userId: string): void {
    const { shown, expandedId } = getSnapshot();
    if (isCurrent() && shown === page) change({ expandedId: expandedId === userId ? null : userId });
  }

  function open(): () => void {
    isOpen = true;
    void load();
    const stopFollowing = appLifecycle.onState(() => {
      reading.abort();
      change(hidden);
      void load();
    });
    return () => {
      isOpen = false;
      reading.abort();
      stopFollowing();
    };
  }

  return { getSnapshot, subscribe, open, load, toggle };
}
