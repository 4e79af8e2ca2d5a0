import { AndroidExistingPostEditor, type AndroidExistingPostEditorProps } from './AndroidExistingPostEditor';

/** The editor as a route of its own. It reads account and rights afresh, so it takes neither from the shell. */
export function PostEditScreen(props: Pick<AndroidExistingPostEditorProps, 'token' | 'postId' | 'navigate'>) {
  return <AndroidExistingPostEditor {...props} />;
}
