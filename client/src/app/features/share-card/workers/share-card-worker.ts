// Draws pictures of a student's progress, apart from the page.
import { handleShareCardJob } from './handle-share-card-job';
import type { ShareCardJob } from './share-card-job';

addEventListener('message', ({ data }: MessageEvent<ShareCardJob>) => {
  void handleShareCardJob(data).then(reply => postMessage(reply));
});
