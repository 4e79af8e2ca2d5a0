import { useState } from 'react';

import { useLease } from '../../../core/currentness/useLease';
import { useOperation } from '../../../core/currentness/useOperation';
import { refusalOr } from '../../../core/messages/refusalOr';
import { useReading } from '../../../core/useReading';
import type { CourseMediaContext } from '../../media/courseMediaContext';
import { phoneRequests } from '../videoRequests';
import { createCourseVideoLibraryClient } from './createCourseVideoLibraryClient';
import type { CourseVideoAsset, VideoAssetPage } from './videoAsset';

const PAGE_SIZE = 20;

const sentenceFor = (error: unknown) => refusalOr(error, '暂时无法读取素材库，请重试或联系社群主');

/** One page of the library, and the video that was chosen on it. Each load forgets the choice. */
export function useVideoLibrary(context: CourseMediaContext) {
  const { isCurrent } = useLease([]);
  const client = () => createCourseVideoLibraryClient({ ...context, ...phoneRequests(isCurrent) });
  const [page, setPage] = useState(1);
  const listing = useReading([page, isCurrent], {
    read: (signal) => client().page(page, PAGE_SIZE, signal),
    failure: sentenceFor,
  });
  const loaded = listing.value;
  const verifying = useOperation([loaded], { sentenceFor });
  const [choice, setChoice] = useState<{ on: VideoAssetPage | null; video: CourseVideoAsset } | null>(null);

  return {
    page,
    setPage,
    loaded,
    selected: choice?.on === loaded ? choice.video : null,
    refreshing: listing.loading,
    verifying: verifying.busy,
    error: listing.error || verifying.message,
    refresh(this: void): void {
      if (!verifying.busy) listing.reload();
    },
    select: (listed: CourseVideoAsset) =>
      verifying.run(async (running) => {
        setChoice(null);
        const video = await client().verify(listed, running.signal);
        if (running.isCurrent()) setChoice({ on: loaded, video });
      }),
  };
}
