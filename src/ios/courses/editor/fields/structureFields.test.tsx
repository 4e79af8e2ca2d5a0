import { render, screen } from '@testing-library/react';
import { useState } from 'react';
import { expect, test } from 'vitest';

import { tap } from '../../../../core/testing/hands';
import { newArticle } from '../model/courseDraft';
import { IOSCourseStructureFields } from './IOSCourseStructureFields';

function Form() {
  const lessons = [newArticle('1'), newArticle('2')];
  const [chapters, setChapters] = useState([{ key: 'a', title: '第一章', lessons }]);
  return (
    <IOSCourseStructureFields
      courseStatus="draft"
      disabled={false}
      {...{ chapters }}
      onChange={setChapters}
    />
  );
}

test('the second tap on a lesson that goes deletes nothing else', () => {
  render(<Form />);
  tap(screen.getAllByText('删除课时').at(-1)!);
  expect(screen.getAllByText('删除课时')).toHaveLength(1);
  tap('删除章节', 200);
  screen.getByText('删除章节');
});
