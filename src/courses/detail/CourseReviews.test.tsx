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
