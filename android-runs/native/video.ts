import type { Device } from '../device';
import { expoModule, SharedObject } from './expoClasses';

/** A player that notes what it's given to play, and when it's paused. */
export function videoModules({ asked }: Device) {
  class VideoPlayer extends SharedObject {
    readonly __expo_shared_object_id__ = 1;

    async replaceAsync(source: { uri: string } | null): Promise<void> {
      asked.push(`load ${source?.uri ?? 'nothing'}`);
    }

    play(): void {
      this.emit('playingChange', { isPlaying: true });
    }

    pause(): void {
      asked.push('pause');
      this.emit('playingChange', { isPlaying: false });
    }
  }
  return { ExpoVideo: expoModule({ VideoPlayer }) };
}
