/*
 * Runs the text editor inside the real preview dialog, with the calls that read and save the
 * object answered by mocks. Each test opens `docs/a.txt`, starts the editor with `edit` or the
 * button, and types with real key events. The results are checked on screen and in the arguments
 * that `save` received. Unsaved text lives in `textEditsStore`, outside the components, so it
 * outlasts a dialog that is unmounted and has to be emptied between tests.
 */
import type { Api } from '@corvane/bridge/api.ts';
import type { ObjectText, TextEdit } from '@corvane/bridge/objects/objectText.ts';
import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow, review } from '../../testing/index.ts';
import { QuestionHost } from '../../ui/index.ts';
import { itemOfKey } from '../browser/useBrowserTools.ts';
import { ItemPreviewModal } from '../preview/ItemPreviewModal.tsx';
import { textEditsStore } from './textEdits.ts';

/**
 * Holds the open state, so that closing the dialog really takes it away. `QuestionHost` must be
 * there too, as the question about unsaved text is asked through it.
 */
function Opened() {
  const [isOpen, setOpen] = useState(true);
  return (
    <>
      <ItemPreviewModal
        isOpen={isOpen}
        onOpenChange={setOpen}
        bucketName="site"
        items={[itemOfKey('docs/a.txt', [])]}
        objectKey="docs/a.txt"
        requestedAt={0}
        openTool={() => {}}
      />
      <QuestionHost />
    </>
  );
}

const dialog = page.getByRole('dialog');
const question = page.getByRole('alertdialog');
/**
 * Names are matched whole, as by default a part of a name would do.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const field = page.getByRole('textbox', { name: 'Object text content' });

/**
 * A `notEditable` reason makes a read that succeeds, but whose text the editor must not offer for
 * change.
 */
const objectText = (text: string, eTag: string, notEditable?: string): { success: true } & ObjectText => ({
  success: true,
  text: new Blob([text]),
  contentType: 'text/plain',
  size: text.length,
  eTag,
  lastModified: '2026-07-18T10:00:00.000Z',
  notEditable,
});
const read = vi.fn<Api['tier4GetObjectTextContent']>();
const save = vi.fn<Api['tier4SaveObjectTextContent']>();
const writeClipboardText = vi.fn(async () => {});
/**
 * The first argument of each save, in the order of the calls.
 */
const saved = (): Partial<TextEdit>[] => save.mock.calls.map(([edit]) => edit);

beforeEach(() => {
  // The store is shared by all tests here; an edit left in it would be there again when the next
  // test opens the same object.
  textEditsStore.setState({ edits: [] });
  review.mockReset().mockResolvedValue(true);
  read.mockReset().mockResolvedValue(objectText('One\r\nTwo\r\n', '"1"'));
  save.mockReset().mockResolvedValue({ success: true, backupKey: 'docs/.mirelo-edit-backups/a.txt.1' });
  answerApi({
    previewObject: async () => ({ success: true, metadata: { size: 10, mime: 'text/plain', etag: '"1"' } }),
    glacier: {
      // The answer repeats the object asked for and says that it needs no restore. The cast is
      // needed because this is the only method of `glacier` given.
      getRestoreStatus: async (object) => ({
        success: true,
        ...object,
        storageClass: 'STANDARD',
        restore: { state: 'not-glacier', reason: '' },
      }),
    } as Api['glacier'],
    tier4GetObjectTextContent: read,
    tier4SaveObjectTextContent: save,
    writeClipboardText,
  });
});

/**
 * The editor is loaded lazily and takes the focus once it is there. Keys sent before that would go
 * elsewhere. What is typed lands before the first line, as the cursor starts at the top.
 */
async function edit(typed: string) {
  await button('Edit text').click();
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard(typed);
}

test('lets nobody type what a read-only profile would refuse', async () => {
  answerApi({
    zavuGuardGet: async () => ({ success: true, profile: 'shop', guard: { readOnly: true } }),
  });
  await render(inWindow(<Opened />));
  await expect.element(button('Edit text')).toBeVisible();
  await button('Edit text').click();
  await expect.element(page.getByText('Changes are refused.', { exact: false })).toBeVisible();
  // The refusal comes before the object is even read.
  expect(read).not.toHaveBeenCalled();
});

test('saves by the keyboard what was typed, with the line ends that the text has', async () => {
  await render(inWindow(<Opened />));
  await edit('Zero{Enter}');
  await expectAccessible(dialog.element());
  await userEvent.keyboard('{Control>}s{/Control}');
  await expect.element(page.getByText('Backup: docs/.mirelo-edit-backups/a.txt.1')).toBeVisible();
  await expect.element(button('Edit text')).toBeVisible();
  // The editor works with `\n` alone, so the `\r\n` here shows that the ends were put back, also
  // for the new line 'Zero'. The content is 6 + 5 + 5 = 16 bytes, the number that the review gets.
  expect(saved()).toEqual([
    {
      bucketName: 'site',
      key: 'docs/a.txt',
      content: 'Zero\r\nOne\r\nTwo\r\n',
      expectedETag: '"1"',
      contentType: 'text/plain',
      createBackup: true,
      confirm: true,
    },
  ]);
  expect(review).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ resource: 's3://site/docs/a.txt', usage: { objectCount: 2, bytes: 16 } }),
  );
});

test('asks before typed text is lost, and has it again when its dialog went without being closed', async () => {
  const shown = await render(inWindow(<Opened />));
  await edit('Mine ');
  // A search in the text ends first.
  await userEvent.keyboard('{Control>}f{/Control}{Escape}');
  await expect.element(field).toHaveFocus();
  // With the search closed, Escape now reaches the dialog, which asks instead of closing. The next
  // Escape dismisses only the question, and the text stays.
  await userEvent.keyboard('{Escape}');
  await expect.element(question).toHaveTextContent('What you have changed in “a.txt” is not saved.');
  await userEvent.keyboard('{Escape}');
  await expect.element(question).not.toBeInTheDocument();
  await expect.element(field).toHaveTextContent('Mine One');
  // Rendering something else unmounts the dialog without its close handler, so no question can be
  // asked. The edit stays in the store, a notice says so, and opening the preview again brings it
  // back.
  await shown.rerender(inWindow('Another tool'));
  await expect.element(page.getByText('“a.txt” is there again when you open its preview')).toBeVisible();

  await shown.rerender(inWindow(<Opened />));
  await expect.element(field).toHaveTextContent('Mine One');
  await button('Cancel edit').click();
  await button('Discard changes').click();
  await expect.element(button('Edit text')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog).not.toBeInTheDocument();
  // Discarding removes the edit from the store and saves nothing.
  expect([textEditsStore.getState().edits, saved()]).toEqual([[], []]);
});

test('keeps the text after somebody else has changed the object, and replaces only what was seen', async () => {
  await render(inWindow(<Opened />));
  await edit('Mine ');
  // Only the next save meets the conflict; the one after it gets the successful answer from
  // `beforeEach`.
  save.mockResolvedValueOnce({ success: false, code: 'EDIT_CONFLICT', error: 'Changed', currentETag: '"2"' });
  await button('Save object').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent('Somebody else has changed this object');
  await button('Copy your text').click();
  await expect.poll(() => writeClipboardText.mock.calls).toEqual([['Mine One\nTwo\n']]);

  // The new tag matches the one reported by the conflict. A hundred lines make the text taller
  // than the editor, for the check of what stays in view.
  read.mockResolvedValue(objectText('Theirs\n'.repeat(100), '"2"'));
  await button('Show what is there now').click();
  await expect.element(page.getByRole('textbox', { name: 'What is there now' })).toHaveTextContent('Theirs');
  await expect.element(field).toHaveTextContent('Mine One');
  // However long the texts are, what is said below them stays in sight.
  await expect.element(page.getByText('Conflict guard: "2"')).toBeInViewport({ ratio: 1 });
  await expectAccessible(dialog.element());
  await button('Save object').click();
  await expect.element(button('Edit text')).toBeVisible();
  // Both saves carry the same text, but the second expects the tag of the version that was shown,
  // so a further change by somebody else would not match it. The `\r\n` ends are those of the text
  // first opened, although the other version has `\n`.
  expect(saved().map(({ content, expectedETag }) => [content, expectedETag])).toEqual([
    ['Mine One\r\nTwo\r\n', '"1"'],
    ['Mine One\r\nTwo\r\n', '"2"'],
  ]);
});

// Two ways to the same outcome: the read succeeds but comes with a reason against editing, or it
// fails with an error. Either message must appear as an alert, without an editor.
test.each([
  [
    'cannot be written back',
    () => objectText('Gr\u00fc\u00dfe', '"1"', 'It is stored as ISO-8859-1.'),
    'It is stored as ISO-8859-1.',
  ],
  ['cannot be read', () => ({ success: false as const, error: 'File too large' }), 'File too large'],
])('says why a text is not edited that %s', async (_, reply, reason) => {
  read.mockResolvedValue(reply());
  await render(inWindow(<Opened />));
  await button('Edit text').click();
  await expect.element(page.getByRole('alert')).toHaveTextContent(reason);
  await expect.element(field).not.toBeInTheDocument();
});
