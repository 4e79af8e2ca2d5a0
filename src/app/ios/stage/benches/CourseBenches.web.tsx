import { useState } from 'react';

import { IOSCourseDraftCreator } from '../../../../ios/courses/editor/IOSCourseDraftCreator';
import { IOSCourseStructureEditor } from '../../../../ios/courses/editor/IOSCourseStructureEditor';
import { Button, Field, Screen } from '../../../../ui/widgets';
import type { SceneInputs } from '../../iosScreen';

const initial = { title: '', description: '', price: '0', lessonTitle: '', articleBody: '' };

/** The editor of the course in the address. Without one, or after leaving it, there is a field for an id. */
export function CourseEditorBench({ token, accountId, communityId, contextVersion, entityId }: SceneInputs) {
  const [typed, setTyped] = useState(entityId ?? '');
  const [courseId, setCourseId] = useState(entityId);
  if (courseId) {
    const onExit = () => setCourseId(undefined);
    return (
      <IOSCourseStructureEditor {...{ token, accountId, communityId, contextVersion, courseId, onExit }} />
    );
  }
  return (
    <Screen>
      <Field aria-label="courseId" placeholder="courseId" value={typed} onChangeText={setTyped} />
      <Button title="IOSCourseStructureEditor" onPress={() => setCourseId(typed)} />
    </Screen>
  );
}

/** The creator, and then the editor of what it has created. */
export function CourseCreatorBench(inputs: SceneInputs) {
  const { token, accountId, communityId, contextVersion } = inputs;
  const [courseId, onCreated] = useState('');
  const [isOpen, setOpen] = useState(true);
  if (courseId) return <CourseEditorBench {...inputs} entityId={courseId} />;
  if (isOpen) {
    const onExit = () => setOpen(false);
    return (
      <IOSCourseDraftCreator
        {...{ token, accountId, communityId, contextVersion, initial, onCreated, onExit }}
      />
    );
  }
  return (
    <Screen>
      <Button title="IOSCourseDraftCreator" onPress={() => setOpen(true)} />
    </Screen>
  );
}
