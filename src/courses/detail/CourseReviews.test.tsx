import { render, screen } from '@testing-library/react';
import { expect, test } from 'vitest';

import { press } from '../../core/testing/hands';
import { connectSandbox } from '../../core/testing/sandbox';
import { Button } from '../../ui/widgets';
import { CourseReviews } from './CourseReviews';

test('once the member has written, the newest review stands first', async () => {
  const { world, signIn } = connectSandbox();
  const { reviews } = world.learning;
  const [first] = reviews;
  render(
    <CourseReviews
      token={await signIn()}
      courseId={first!.courseId}
      renderOwnReview={(onUpdated) => <Button title="提交评价" onPress={onUpdated} />}
    />,
  );
  await screen.findByText(first!.body);
  reviews.unshift({ ...first!, id: 'new', body: '刚刚写好的' });
  await press('提交评价');
  await screen.findByText('刚刚写好的');
  const texts = document.body.textContent;
  expect(texts.indexOf('刚刚写好的')).toBeLessThan(texts.indexOf(first!.body));
});

test('a learner at the end of the reviews is told there why no more have come', async () => {
  const { world, signIn, faults } = connectSandbox();
  const { reviews } = world.learning;
  const [first] = reviews;
  for (let more = 0; more < 10; more++) reviews.push({ ...first!, id: `more-${more}` });
  render(<CourseReviews token={await signIn()} courseId={first!.courseId} renderOwnReview={() => null} />);
  await screen.findByText('更多评价');
  for (let times = 0; times < 2; times++) faults.once('GET /courses/{id}/reviews', { refuse: 503 });
  await press('更多评价');
  await screen.findByText('暂时无法加载，请稍后刷新重试');
  expect(document.body.textContent).toMatch(/^共 \d+ 条.*暂时无法加载，请稍后刷新重试更多评价$/);
});
