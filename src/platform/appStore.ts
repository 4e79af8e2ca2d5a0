// The Android app isn't linked with the store's package, which would bring Google Play's billing along.
export { noAppStore as appStore } from './noAppStore';
