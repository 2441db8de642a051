/*
 * Checks that `listVersionPage` returns the same key marker whether or not the server encoded it.
 */
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { listVersionPage } from './listByMarkers.ts';

/**
 * Read when a request is answered, so each case sets it before listing.
 */
let marker = '';

const aws = await startAwsForTests({
  answers: [
    {
      match: ({ operation }) => operation === 'ListObjectVersions',
      reply: () =>
        new Response(
          `<ListVersionsResult><EncodingType>url</EncodingType><NextKeyMarker>${marker}</NextKeyMarker>
          <Version><Key>a%20b</Key></Version><Version><Key>a%2Bb</Key></Version></ListVersionsResult>`,
        ),
    },
  ],
});

test.each([
  ['encoded', 'a%2Bb'],
  ['as it is', 'a+b'],
])('a listing goes on behind its last key, which a server tells %s', async (_, told) => {
  marker = told;
  // "a+b" sorts behind "a b", so it is the last key. A marker equal to it stays undecoded, or its
  // plus would become a blank.
  expect(await listVersionPage(aws.client(), { Bucket: 'photos' })).toMatchObject({ NextKeyMarker: 'a+b' });
});
