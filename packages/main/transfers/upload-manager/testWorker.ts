import { parentPort } from 'node:worker_threads';
import type { FromUploadWorker, ToUploadWorker, UploadTask } from '../upload-worker/messages.ts';

/** Stands for the upload worker in tests. What an upload does follows from the first word of its object key. */
const say = (message: FromUploadWorker) => parentPort!.postMessage(message);
const heard: ToUploadWorker[] = [];
const running = new Map<string, UploadTask>();

function end({ uploadKey, s3Key, filePath, sessionId }: UploadTask, outcome: object): void {
  running.delete(uploadKey);
  say({ type: 'complete', uploadKey, s3Key, filePath, sessionId, success: false, ...outcome });
}

const behaviours: Record<string, (task: UploadTask) => void> = {
  /** Ends at once, and tells as its location all that the worker has heard. */
  send(task) {
    const { uploadKey, s3Key, filePath } = task;
    for (const transferredBytes of [0, 50, 100]) {
      say({ type: 'progress', uploadKey, s3Key, filePath, transferredBytes, totalBytes: 100 });
    }
    end(task, { success: true, checksumCRC32: 'crc', location: JSON.stringify(heard) });
  },
  /** The upload runs until it is stopped. */
  wait() {},
  /** Does not stop either. */
  hang() {},
  crash() {
    throw new Error('out of luck');
  },
  leave: () => process.exit(3),
  move(task) {
    const { uploadKey, bucketName, region } = task;
    say({ type: 'regionRedirect', uploadKey, bucketName, oldRegion: region, newRegion: 'eu-west-2' });
    behaviours.send!(task);
  },
  /** The upload keeps its row, and ends when it hears what became of that. */
  keep({ uploadKey, filePath, s3Key, bucketName, identity, endpoint }) {
    const entry = { filePath, s3Key, bucketName, identity, endpoint, uploadId: 'new' };
    say({ type: 'stateUpdate', uploadKey, entry, requestId: uploadKey });
  },
  /** The upload removes its row. */
  drop({ uploadKey }) {
    say({ type: 'stateUpdate', uploadKey, entry: null, requestId: uploadKey });
  },
  /** The AWS CLI login is somebody else's. */
  doubt(task) {
    const change = { profileName: 'work', reason: 'no longer Ada', expected: { account: '1' }, actual: {} };
    say({ type: 'cliIdentityChanged', ...change });
    end(task, { paused: true });
  },
};

parentPort!.on('message', (message: ToUploadWorker) => {
  heard.push(message);
  if (message.type === 'startUpload') {
    const { task } = message;
    running.set(task.uploadKey, task);
    behaviours[task.s3Key.split(' ')[0]!]!(task);
  }
  if (message.type === 'stateUpdateAck')
    end(running.get(message.requestId)!, { location: JSON.stringify(message) });
  if (message.type === 'cancelUpload' || message.type === 'pauseUpload') {
    const task = running.get(message.uploadKey);
    if (!task?.s3Key.startsWith('wait')) return;
    // A pause takes its time, so that a cancel can overtake it.
    if (message.type === 'cancelUpload') end(task, { manuallyCanceled: true });
    else setTimeout(() => running.has(task.uploadKey) && end(task, { paused: true }), 50);
  }
});
say({ type: 'ready' });
