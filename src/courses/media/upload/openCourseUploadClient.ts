import { createExpoCourseUploadPorts } from '../courseUploadPorts';
import { createCourseUploadClient } from './createCourseUploadClient';
import type { CourseUploadContext } from './uploadSlot';

/** The upload client on this phone's storage and network. */
export const openCourseUploadClient = (context: CourseUploadContext, isCurrent: () => boolean) =>
  createCourseUploadClient(context, createExpoCourseUploadPorts(isCurrent));
