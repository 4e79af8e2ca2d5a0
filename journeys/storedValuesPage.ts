// The page of storedValues.ts, which shares the app's stored data.
import { secureStore } from '../src/platform/secureStore';

declare global {
  interface Window {
    storeValues(values: Record<string, string>): Promise<void>;
  }
}

window.storeValues = async (values) => {
  for (const [key, value] of Object.entries(values)) await secureStore.write(key, value);
};
