/*
 * Checks the hooks for a bucket's versions in small components, with the API mocked. One group
 * follows what is known of a bucket's versioning over several reads, another counts which queries
 * are read again after a version was restored or deleted. The rest follows a restore through its
 * review, the question about the version "null" and a switch of the profile, and makes sure that
 * the same version is not restored twice at a time. `address` and `listing` are shared by these
 * tests, so a change to them shifts several expectations.
 */
import type { Api } from '@corvane/bridge/api.ts';
import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, inWindow, review, switchProfile } from '../../testing/index.ts';
import { QuestionHost } from '../../ui/index.ts';
import {
  useBucketContentsCount,
  useDeleteObjectVersion,
  useObjectMetadata,
  useObjectVersions,
  useRestoreObjectVersion,
  useVersionHistory,
} from '../index.ts';

const getBucketVersioning = vi.fn<Api['getBucketVersioning']>();
const tells = (status: 'Enabled' | 'Suspended' | 'Disabled') =>
  ({ success: true, status, mfaDelete: 'Disabled' }) as const;

beforeEach(() => {
  getBucketVersioning.mockReset();
  answerApi({ getBucketVersioning });
});

function History() {
  const state = useVersionHistory('photos');
  const queries = useQueryClient();
  const [rereadings, setRereadings] = useState(0);
  // `refetchQueries` resolves also when a read fails, so the number goes up after each reading. It
  // tells "history 3" from "history 2", where the state itself stays the same.
  const readAgain = async () => {
    await queries.refetchQueries();
    setRereadings(rereadings + 1);
  };
  return (
    <button type="button" onClick={readAgain}>
      {state} {rereadings}
    </button>
  );
}

test('tells whether a bucket has versions, keeps what it knows, and asks again', async () => {
  const first = Promise.withResolvers<ReturnType<typeof tells>>();
  getBucketVersioning.mockReturnValueOnce(first.promise);
  await render(inWindow(<History />));
  const shown = page.getByRole('button');
  await expect.element(shown).toHaveTextContent('loading 0');
  first.resolve(tells('Disabled'));
  await expect.element(shown).toHaveTextContent('off 0');

  // A failed read gives "error" after "off" but leaves "history" as it is. S3 never takes a bucket
  // back to "Disabled" once versioning was on, so "history" stays true without a new answer, while
  // "off" may be outdated.
  const denied = { success: false, code: 'AccessDenied', error: 'Access denied' } as const;
  for (const [reply, text] of [
    [denied, 'error 1'],
    [tells('Suspended'), 'history 2'],
    [denied, 'history 3'],
    [tells('Enabled'), 'history 4'],
  ] as const) {
    getBucketVersioning.mockResolvedValueOnce(reply);
    await shown.click();
    await expect.element(shown).toHaveTextContent(text);
  }
});

const address = { bucketName: 'photos', key: 'a b+c.txt' };
/**
 * `isTruncated` makes the count at the end of the file incomplete, and the delete marker belongs
 * to another key than `address`.
 */
const listing: Awaited<ReturnType<Api['listObjectVersions']>> = {
  success: true,
  versions: [
    { key: address.key, versionId: 'new', isLatest: true },
    { key: address.key, versionId: 'old', isLatest: false },
  ],
  deleteMarkers: [{ key: 'gone.txt', versionId: 'x', isLatest: true }],
  isTruncated: true,
};

/** The versions of an object, each with its buttons, and beside them what the object is now. */
function Versions({ notice }: { notice: (text: string | undefined) => void }) {
  const reading = useObjectVersions({ bucketName: 'photos', prefix: address.key });
  const metadata = useObjectMetadata(address);
  const restore = useRestoreObjectVersion();
  const remove = useDeleteObjectVersion();
  // The buttons appear once both reads have succeeded, so each has been made once before a test
  // can click.
  if (!reading.isSuccess || !metadata.isSuccess) return null;
  return reading.data.versions.map(({ versionId = '', eTag, isLatest }) => (
    <p key={versionId}>
      <button type="button" onClick={async () => notice((await restore({ ...address, versionId })).warning)}>
        Restore {versionId}
      </button>
      <button type="button" onClick={() => remove({ ...address, versionId, eTag, isLatest })}>
        Delete {versionId}
      </button>
    </p>
  ));
}

test('a restored or deleted version is shown, and what the object is from then on', async () => {
  const warning = 'The version was restored without its tags.';
  const requests = {
    listObjectVersions: vi.fn(async () => listing),
    getObjectMetadata: vi.fn(async () => ({ success: true, metadata: {} }) as never),
    restoreObjectVersion: vi.fn(async () => ({ success: true, warning }) as const),
    deleteObjectVersion: vi.fn(async () => ({ success: true }) as const),
  };
  answerApi(requests);
  review.mockReset().mockResolvedValue(true);
  const notice = vi.fn();
  await render(inWindow(<Versions notice={notice} />));
  const { listObjectVersions, getObjectMetadata, restoreObjectVersion, deleteObjectVersion } = requests;
  // Reads of the list, then of the metadata, beginning with [1, 1]. Restoring makes a new newest
  // version, so both are read again: [2, 2]. Deleting "old" changes the list alone: [3, 2].
  // Deleting "new", the newest, changes what the object is: [4, 3].
  const reads = () => [listObjectVersions.mock.calls.length, getObjectMetadata.mock.calls.length];

  await page.getByRole('button', { name: 'Restore old' }).click();
  await expect.poll(reads).toEqual([2, 2]);
  expect(notice).toHaveBeenCalledExactlyOnceWith(warning);
  expect(restoreObjectVersion).toHaveBeenCalledExactlyOnceWith({ ...address, versionId: 'old' });
  expect(review).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ operation: 's3-copy', resource: 's3://photos/a b+c.txt?versionId=old' }),
  );

  await page.getByRole('button', { name: 'Delete old' }).click();
  await expect.poll(reads).toEqual([3, 2]);
  await page.getByRole('button', { name: 'Delete new' }).click();
  await expect.poll(reads).toEqual([4, 3]);
  // `isLatest` decides what is read again and is not sent. The listing has no `eTag`, and
  // `toEqual` passes over a field that is undefined.
  expect(deleteObjectVersion.mock.calls).toEqual([
    [{ ...address, versionId: 'old' }],
    [{ ...address, versionId: 'new' }],
  ]);
});

/**
 * Hands either end of a restore to `onEnd`: the answer itself, or the error as text such as
 * "Error: ...", which the tests compare whole.
 */
function Restore({ onEnd }: { onEnd: (end: unknown) => void }) {
  const restore = useRestoreObjectVersion();
  return (
    <button
      type="button"
      onClick={() =>
        restore({ ...address, versionId: 'old' })
          .catch(String)
          .then(onEnd)
      }
    >
      Restore
    </button>
  );
}

const switched = 'Error: You have switched to another connection meanwhile.';

// An empty `answer` means that the question never appears, because the restore ended at the
// review. An `end` that is an object means that a second request with `mayReplaceNull` was sent; a
// text means that it was not.
test.each<[what: string, duringReview: () => void, duringQuestion: () => void, answer: string, end: unknown]>(
  [
    [
      'replaces the version "null" once the user knows it',
      () => {},
      () => {},
      'Replace it',
      { success: true },
    ],
    [
      'keeps the version "null" otherwise',
      () => {},
      () => {},
      'Cancel',
      'ReviewDeclined: Version restore canceled: nothing was replaced.',
    ],
    ['sends nothing after a switch of the profile during the review', switchProfile, () => {}, '', switched],
    ['replaces nothing after a switch during the question', () => {}, switchProfile, 'Replace it', switched],
  ],
)('a restore %s', async (_, duringReview, duringQuestion, answer, end) => {
  // Refuses as S3 does not accept a plain restore here, until the request says that the version
  // "null" may be replaced.
  const restoreObjectVersion = vi.fn<Api['restoreObjectVersion']>(async ({ mayReplaceNull }) =>
    mayReplaceNull ? { success: true } : { success: false, code: 'VersioningSuspended', error: 'Suspended' },
  );
  answerApi({ restoreObjectVersion });
  // The switch happens before the review is answered with yes, so the agreement was given for a
  // connection that is no longer the current one.
  review.mockReset().mockImplementation(async () => {
    duringReview();
    return true;
  });
  const onEnd = vi.fn();
  await render(
    inWindow(
      <>
        <Restore onEnd={onEnd} />
        <QuestionHost />
      </>,
    ),
  );
  await page.getByRole('button', { name: 'Restore' }).click();
  const version = { ...address, versionId: 'old' };
  if (answer) {
    await expect.element(page.getByRole('alertdialog')).toHaveTextContent('s3://photos/a b+c.txt');
    duringQuestion();
    await page.getByRole('button', { name: answer }).click();
  }
  await expect.poll(() => onEnd.mock.calls).toEqual([[end]]);
  // The first request is expected wherever the question was reached. After a switch during the
  // review there is none at all.
  expect(restoreObjectVersion.mock.calls).toEqual([
    ...(answer ? [[version]] : []),
    ...(typeof end === 'object' ? [[{ ...version, mayReplaceNull: true }]] : []),
  ]);
});

test('a version is restored once, also from a list that was opened again meanwhile', async () => {
  // Keeps the first restore running while its component is removed and another one is shown.
  const reply = Promise.withResolvers<{ success: true }>();
  const restoreObjectVersion = vi.fn(() => reply.promise);
  answerApi({ restoreObjectVersion });
  review.mockReset().mockResolvedValue(true);
  const onEnd = vi.fn();
  const button = page.getByRole('button', { name: 'Restore' });
  const first = await render(inWindow(<Restore onEnd={onEnd} />));
  await button.click();
  await expect.poll(() => restoreObjectVersion.mock.calls.length).toBe(1);
  await first.unmount();
  await render(inWindow(<Restore onEnd={onEnd} />));
  await button.click();
  // The second component has hooks of its own. It is still refused, since the running restores are
  // kept in a set outside of them.
  await expect.poll(() => onEnd.mock.lastCall).toEqual(['Error: This version is being restored already.']);
  reply.resolve({ success: true });
  await expect.poll(() => onEnd.mock.lastCall).toEqual([{ success: true }]);
  // The first restore has ended and given its entry free, so the same version can be restored
  // again.
  await button.click();
  await expect.poll(() => restoreObjectVersion.mock.calls.length).toBe(2);
});

function Contents() {
  const count = useBucketContentsCount('photos');
  return <output>{count.isSuccess && JSON.stringify(count.data)}</output>;
}

test('counts what one page tells of the contents of a bucket', async () => {
  const listObjectVersions = vi.fn(async () => listing);
  answerApi({ listObjectVersions });
  await render(inWindow(<Contents />));
  // The text is compared as JSON, so the order of these fields counts too.
  const count = { versions: 2, deleteMarkers: 1, complete: false };
  await expect.element(page.getByRole('status')).toHaveTextContent(JSON.stringify(count));
  expect(listObjectVersions).toHaveBeenCalledExactlyOnceWith({ bucketName: 'photos', maxKeys: 1_000 });
});
