import { createContext, useContext } from 'react';

/** Whether a kept screen is on show, and how often it has come back. */
export interface ReturnScene {
  visible: boolean;
  revision: number;
}

export const ReturnSceneContext = createContext<ReturnScene>({ visible: true, revision: 0 });

/** Kept screens pause their reads while hidden, and look at their data anew at each new revision. */
export function useAndroidReturnScene(): ReturnScene {
  return useContext(ReturnSceneContext);
}
