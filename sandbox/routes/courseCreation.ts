/*
 * Creates courses in a community and lists them for its staff. Creation checks the permission,
 * then the whole body against newCourse, and only then builds the course inside oncePerKey and
 * puts it at the front of world.courses.all. A client unsure of the outcome can read the original
 * back through the creation route. Answers pass through listedView, so a course looks the same
 * after creation, in a list and after its delivery is submitted.
 */
import { randomUUID } from 'node:crypto';

import { isDateTime } from '../../src/core/dateTime';
import { type Checked, is } from '../../src/core/shape';
import { isFilledText } from '../../src/core/text';
import { LESSON_TYPES } from '../../src/courses/authoring/managedCourse';
import { oncePerKey, originalOf, pageOf } from '../answers';
import { refuse, routes, type SandboxRequest } from '../route';
import type { World } from '../world';
import type { Account } from '../world/accounts';
import { type Chapter, type Course, courseView, lessonCount } from '../world/courses';
import { managedCommunity } from './communities';
import { managedCourse } from './managedCourses';

/**
 * Serves both as the route's key and as the name under which originalOf looks up an earlier
 * creation, so the two must stay the same text.
 */
const CREATION = 'POST /communities/{id}/courses';

/**
 * A chapter needs at least one lesson, and an article needs its body at once; lessons of other
 * types may come without one.
 */
const newChapter = is.record({
  title: isFilledText,
  lessons: is.list(
    is
      .record({
        title: isFilledText,
        type: is.oneOf(LESSON_TYPES),
        durationSeconds: is.optional(is.integer(0)),
        preview: is.boolean,
        articleBody: is.optional(isFilledText),
        downloadAllowed: is.optional(is.boolean),
      })
      .where(({ type, articleBody }) => type !== 'article' || articleBody !== undefined),
    1,
  ),
});

/**
 * Unlike a chapter's lessons, the chapters themselves may be an empty list. A price of 0 is valid
 * and makes the course free.
 */
const newCourse = is.record({
  title: is.text(2, 160),
  description: is.text(1, 10_000),
  category: is.optional(isFilledText),
  coverUrl: is.optional(isFilledText),
  priceMinor: is.integer(0, 100_000_000),
  validityDays: is.optional(is.integer(1, 3650)),
  deliveryDueAt: is.optional(isDateTime),
  plannedLessonCount: is.optional(is.integer(1, 5000)),
  status: is.oneOf(['draft', 'published']),
  chapters: is.list(newChapter, 0, 50),
});

/**
 * The order inside each lesson matters: sent values override the defaults before the spread, while
 * contentUrl, published and sortOrder come after it and can't be set by the client. Positions
 * count from 0, so the first lesson of the second chapter has sortOrder 0 in a chapter whose
 * sortOrder is 1.
 */
function chapterOf(
  { title, lessons }: Checked<typeof newChapter>,
  place: number,
  published: boolean,
): Chapter {
  // Made before the lessons, since each of them carries it as chapterId.
  const id = randomUUID();
  return {
    id,
    title,
    sortOrder: place,
    lessons: lessons.map((lesson, sortOrder) => ({
      id: randomUUID(),
      chapterId: id,
      durationSeconds: 0,
      articleBody: null,
      downloadAllowed: false,
      ...lesson,
      contentUrl: null,
      published,
      sortOrder,
    })),
  };
}

const listedView = (world: World, course: Course) => ({
  ...courseView(world, course),
  lessonCount: lessonCount(course),
  settlementReadiness: course.status === 'delivery_submitted' ? 'awaiting_verification' : 'not_started',
});

/**
 * The permission is checked before any course is read. Listing asks for course.manage, whereas
 * creation asks for course.create.
 */
const managedCourses = ({ account, params }: SandboxRequest<'id', Account>, world: World) =>
  world.courses.of(managedCommunity(world, params.id, account, 'course.manage').id);

/** New courses, and the lists in which a community's staff find them in every state. */
export const courseCreationRoutes = routes({
  [CREATION]: (request, world) => {
    const { account, params, body } = request;
    const community = managedCommunity(world, params.id, account, 'course.create');
    // Runs ahead of oncePerKey, so an invalid body is refused even when its key was used before.
    const content = newCourse.require(body, () => refuse(400, 'VALIDATION_ERROR', '课程资料无效'));
    // Returns the course itself and not its view, so that the view is built anew for each answer.
    // The values ahead of the content spread are defaults: a course sent without a category gets
    // '综合', and one without a planned count gets 1.
    const made = oncePerKey(request, world, () => {
      const course: Course = {
        id: randomUUID(),
        communityId: community.id,
        ownerUserId: account.id,
        category: '综合',
        coverUrl: null,
        validityDays: null,
        deliveryDueAt: null,
        plannedLessonCount: 1,
        ...content,
        chapters: content.chapters.map((one, place) => chapterOf(one, place, content.status === 'published')),
        learnerCount: 0,
        saleStatus: 'on_sale',
        createdAt: world.timestamp(),
        updatedAt: world.timestamp(),
      };
      world.courses.all.unshift(course);
      return course;
    });
    return listedView(world, made);
  },

  'GET /communities/{id}/courses/creation': (request, world) => {
    // Without an original, the empty result is passed on as it is instead of being turned into a
    // view.
    const original = originalOf<Course>(request, world, CREATION);
    return original && listedView(world, original);
  },

  'GET /communities/{id}/courses': (request, world) =>
    managedCourses(request, world).map((course) => listedView(world, course)),

  'GET /communities/{id}/courses/page': (request, world) =>
    pageOf(request, managedCourses(request, world), (course) => listedView(world, course)),

  'POST /courses/{id}/delivery/submit': ({ account, params }, world) => {
    const course = managedCourse(world, params.id, account);
    // Only a published course qualifies, so a second submission gets a 409: the first has already
    // changed the status.
    if (course.status !== 'published') throw refuse(409, 'COURSE_STATUS_CONFLICT', '当前课程不能提交交付');
    course.status = 'delivery_submitted';
    return listedView(world, course);
  },
});
