/** A picture that comes with the app. */
export { Image as BundledImage } from 'react-native';
