// A process of its own, so that its memory is the ports' alone.
import { files } from '../../../src/platform/files.node';
import { uploads } from '../../../src/platform/uploads.node';
import { hashAndSend } from './hashAndSend';

process.on('message', async (job: { uri: string; url: string }) => {
  process.send?.(await hashAndSend({ files, uploads }, job));
});
