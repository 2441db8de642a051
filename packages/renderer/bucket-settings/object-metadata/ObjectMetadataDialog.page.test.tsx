import type {
  MetadataChange,
  MetadataUpdate,
  ObjectMetadata,
} from '@corvane/bridge/bucket-settings/objectMetadata.ts';
import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow, readOnlyProfile, review } from '../../testing/index.ts';
import { ObjectMetadataDialog } from './ObjectMetadataDialog.tsx';

const dialog = page.getByRole('dialog');
const field = (name: string) => page.getByRole('textbox', { name, exact: true });
const button = (name: string) => dialog.getByRole('button', { name, exact: true });

/** The object at S3. */
let stored: ObjectMetadata;
const getObjectMetadata = vi.fn(async () => ({ success: true as const, metadata: stored }));
const updateObjectMetadata = vi.fn<typeof api.updateObjectMetadata>();

/**
 * Moves `lastModified` on by one second, so that a write which keeps the ETag still counts as a
 * change: 10:00:00 becomes 10:00:01. Headers that are not given stay, but `userMetadata` is
 * replaced as a whole when it is there. `stored` must have a date already.
 */
function write({ userMetadata, ...headers }: MetadataChange & { eTag?: string }): void {
  const lastModified = new Date(Date.parse(stored.lastModified!) + 1000).toISOString();
  stored = { ...stored, ...headers, userMetadata: userMetadata ?? stored.userMetadata, lastModified };
}

// `write` puts a new object into `stored` instead of changing the old one, so assigning a fresh
// one here is enough to undo the test before.
beforeEach(() => {
  stored = {
    contentType: 'text/plain',
    cacheControl: 'no-cache',
    contentLength: 1536,
    eTag: '"1"',
    lastModified: '2026-07-31T10:00:00.000Z',
    userMetadata: { by: 'Ada' },
  };
  // Agrees to the review, without which the change would not get as far as the API.
  review.mockReset().mockResolvedValue(true);
  updateObjectMetadata.mockReset().mockImplementation(async ({ metadata, ...seen }: MetadataUpdate) => {
    // Both must match. The ETag alone would miss a write of nothing but metadata, which leaves it
    // at "1" here and moves the date.
    if (seen.expectedETag !== stored.eTag || seen.expectedLastModified !== stored.lastModified)
      return { success: false, code: 'PreconditionFailed', error: 'Changed' };
    write(metadata);
    return { success: true, note: '' };
  });
  // Forgets the calls but keeps the implementation, which reads `stored` at the time of the call.
  getObjectMetadata.mockClear();
  answerApi({ getObjectMetadata, updateObjectMetadata });
});

/**
 * Opens the dialog at once, and anew with the button. The number of the opening is the key of the
 * dialog, so going from 1 to 2 mounts a new one, and what was typed can come back only from
 * outside its own state.
 */
function Place({ objectKey }: { objectKey: string }) {
  const [opening, setOpening] = useState(1);
  const [isOpen, setOpen] = useState(true);
  const open = () => {
    setOpening(opening + 1);
    setOpen(true);
  };
  return (
    <>
      <button type="button" onClick={open}>
        Open
      </button>
      <ObjectMetadataDialog
        key={opening}
        {...{ isOpen, objectKey, bucketName: 'photos', onOpenChange: setOpen }}
      />
    </>
  );
}
const show = (objectKey: string) => render(inWindow(<Place objectKey={objectKey} />));

// Goes from the first look through a refused duplicate to one save. 1536 bytes are 1.5 times 1024,
// hence 1.50 KB.
test('saves what was changed, once, and shows what S3 has then', async () => {
  await show('a.txt');
  await expect.element(dialog).toHaveTextContent('1.50 KB');
  expect(button('Save Metadata').query()).toBeNull();
  await button('Add').click();
  // Needs the focus to be in the key of the new row after Add, and Tab to lead to its value. “By”
  // becomes “by” in the comparison, which the first row has already.
  await userEvent.keyboard('By{Tab}Eve');
  await expect.element(dialog).toHaveTextContent('“by” is there twice');
  await expect.element(button('Save Metadata')).toBeDisabled();
  await field('Custom metadata 2 key').fill('City');
  await field('Content-Type').fill('text/html');
  await expectAccessible(dialog.element());
  // The second Enter comes at once, to show that a save under way is not started again. The check
  // for exactly one call below depends on it.
  await userEvent.keyboard('{Enter}{Enter}');
  await expect.element(page.getByText('Object metadata updated')).toBeVisible();
  // “City” was typed. The small letters show that the fields now hold what was read after the
  // save.
  await expect.element(field('Custom metadata 2 key')).toHaveValue('city');
  expect(button('Save Metadata').query()).toBeNull();
  // Of the headers only the changed one is sent. The user metadata goes as a whole, with the
  // untouched “by”, since a pair that is left out would be removed.
  expect(updateObjectMetadata).toHaveBeenCalledExactlyOnceWith({
    bucketName: 'photos',
    key: 'a.txt',
    metadata: { contentType: 'text/html', userMetadata: { by: 'Ada', city: 'Eve' } },
    expectedETag: '"1"',
    expectedLastModified: '2026-07-31T10:00:00.000Z',
  });
});

test('a failed read shows why, and nothing can be saved before one has succeeded', async () => {
  const denied = { success: false as const, code: 'AccessDenied', error: 'Check s3:GetObject' };
  // The first call is denied, and later ones fall through to the usual answer. The cast is needed
  // because the mock's type knows successful answers only.
  answerApi({ getObjectMetadata: vi.fn(getObjectMetadata).mockResolvedValueOnce(denied as never) });
  await show('b.txt');
  await expect.element(dialog).toHaveTextContent('s3:GetObject');
  expect(dialog.getByRole('textbox').query()).toBeNull();
  await button('Try again').click();
  await expect.element(field('Content-Type')).toHaveValue('text/plain');
});

// Edits two fields, closes, lets somebody else write, and opens again. After that the same
// conflict comes a second time, now found by the save instead of the reading.
test('what was typed is there again, on top of what others have written meanwhile', async () => {
  await show('c.txt');
  await field('Content-Type').fill('text/html');
  await field('Custom metadata 1 value').fill('Bob');
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();

  // Clashes with the user in Content-Type alone: “by” is still Ada, so Bob overrules nobody.
  // Cache-Control and “for” are new to the user and have to survive his save.
  write({
    eTag: '"2"',
    contentType: 'text/csv',
    cacheControl: 'max-age=1',
    userMetadata: { by: 'Ada', for: 'Max' },
  });
  await page.getByText('Open').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Content-Type: “text/csv”');
  await expect.element(field('Content-Type')).toHaveValue('text/html');
  // As long as the user has not chosen between keeping and discarding, there is no save to press.
  expect(button('Save Metadata').query()).toBeNull();
  await expectAccessible(dialog.element());
  await button('Keep my changes').click();
  // He had not touched this field, so it takes the value of the others, while Content-Type stays
  // his.
  await expect.element(field('Cache-Control')).toHaveValue('max-age=1');

  // Once more, between the look and the save.
  write({ eTag: '"3"' });
  // Still expects ETag "2" while `stored` has "3", so the update is refused. Keeping the changes
  // once more bases them on "3", and the next save goes through.
  await button('Save Metadata').click();
  await expect.element(page.getByText("Couldn't change the metadata of “c.txt”.")).toBeVisible();
  await button('Keep my changes').click();
  await button('Save Metadata').click();
  await expect.element(page.getByText('Object metadata updated')).toBeVisible();
  expect(stored).toMatchObject({
    eTag: '"3"',
    contentType: 'text/html',
    cacheControl: 'max-age=1',
    userMetadata: { by: 'Bob', for: 'Max' },
  });
});

// The write succeeds and the answer fails. The new reading then has the empty Cache-Control that
// the form has, so no difference is left and the button goes, although the user was shown an
// error.
test('a save whose answer was lost is not asked for again', async () => {
  updateObjectMetadata.mockImplementationOnce(async ({ metadata }) => {
    write(metadata);
    throw new Error('The reply was lost.');
  });
  await show('d.txt');
  await field('Cache-Control').fill('');
  await button('Save Metadata').click();
  await expect.element(page.getByText('The reply was lost.')).toBeVisible();
  await expect.element(button('Save Metadata')).not.toBeInTheDocument();
  await expect.element(field('Cache-Control')).toHaveValue('');
});

test('says what the object has lost by the change', async () => {
  // Answers without calling `write`, as only the warning matters here.
  updateObjectMetadata.mockResolvedValueOnce({ success: true, note: '', warning: 'Its tags were lost.' });
  await show('e.txt');
  await field('Cache-Control').fill('x');
  await button('Save Metadata').click();
  await expect.element(page.getByText('Its tags were lost.')).toBeVisible();
});

test('says before that the new version will not be locked', async () => {
  // A legal hold is something to know but no obstacle, so the notice and an enabled button are
  // expected together.
  stored = { ...stored, objectLockLegalHoldStatus: 'ON' };
  await show('g.txt');
  await field('Cache-Control').fill('x');
  await expect.element(dialog).toHaveTextContent('The lock stays with the version that there is now');
  await expect.element(button('Save Metadata')).toBeEnabled();
});

// Each row has the title to expect, what differs in the object, and further answers of the API.
// All three reasons must lead to the same locked form.
test.each<[string, Partial<ObjectMetadata>, Parameters<typeof answerApi>[0]]>([
  ['Read-only profile: metadata editing is disabled.', {}, readOnlyProfile],
  [
    'The object is archived',
    { storageClass: 'GLACIER' },
    {
      glacier: {
        // The storage class alone does not lock the form: a restored copy could be rewritten, so
        // the restore state has to be answered as well.
        getRestoreStatus: async () => ({ success: true, restore: { state: 'not-restored' } }),
      } as never,
    },
  ],
  ['The object is larger than 5.00 GB', { contentLength: 6 * 1024 ** 3 }, {}],
])('%s: the metadata can only be looked at', async (title, more, answers) => {
  answerApi(answers);
  stored = { ...stored, ...more };
  await show('f.txt');
  await expect.element(dialog).toHaveTextContent(title);
  // Read-only fields, unlike disabled ones, can still take the focus, so their text can be
  // selected and copied.
  await expect.element(field('Content-Type')).toHaveAttribute('readonly');
  await expect.element(button('Add')).toBeDisabled();
  await expectAccessible(dialog.element());
});
