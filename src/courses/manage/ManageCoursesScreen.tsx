import { AndroidCourseManagementScreen } from './AndroidCourseManagementScreen';
import { ManageCoursesAndroid, type ManageCoursesProps } from './ManageCoursesAndroid';

export function ManageCoursesScreen(props: ManageCoursesProps) {
  if (props.acceptanceSandbox || props.commerceFeaturesEnabled) return <ManageCoursesAndroid {...props} />;
  return <AndroidCourseManagementScreen {...props} inlineAuthor />;
}
