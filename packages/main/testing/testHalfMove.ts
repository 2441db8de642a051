import type { BackgroundOwner } from '../connections/index.ts';

/** For tests: a feature that has moved half of the folder "old/" in the bucket "photos" to "new/", and rests. */
export const halfMove: BackgroundOwner = {
  name: 'half move',
  listJobPlaces() {
    const place = { endpoint: 'aws', bucketName: 'photos' };
    const [from, to] = ['old/', 'new/'].map((prefix) => ({ ...place, prefix }));
    return [{ jobId: 'half', from: from!, to: to!, isMove: true, state: 'resting', remedy: 'Finish it.' }];
  },
};

/** What users hear of it, with the way to finish it. */
export const refusalOfHalfMove = {
  success: false,
  error:
    'The move of s3://photos/old/ to s3://photos/new/ has not finished, and its objects are spread over both. Finish it.',
};
