/*
 * Checks in a real browser that a name with a right-to-left override (U+202E) never reaches the
 * page's texts or tooltips with that mark intact. The first test draws single components, one at a
 * time, with such a name; the second goes through the object listing, its download and delete
 * buttons, and the gallery. Both wait for the form in `shown` and then expect `turnedTexts` to
 * find nothing. The second also checks that the request for a download still carries the raw key.
 */
import type { ReactNode } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { AccountTabItem } from './app/account-tabs/AccountTabItem.tsx';
import { PaletteRow } from './app/palette/PaletteRow.tsx';
import { FoundRow } from './app/search/FoundRow.tsx';
import { AdvancedFeaturesDialog } from './bucket-settings/dialogs/AdvancedFeaturesDialog.tsx';
import { credentialsStore, regionStore } from './connections/index.ts';
import { ReviewBody } from './cost/review/ReviewBody.tsx';
import { listingOf } from './objects/browser/fakeBucket.ts';
import { BucketObjectsList } from './objects/index.ts';
import { KeySearchResultOption } from './objects/search/KeySearchResultOption.tsx';
import { BucketRow } from './objects/sidebar/BucketRow.tsx';
import { answerApi, inWindow, review } from './testing/index.ts';
import { PathLine } from './transfers/panel/PathLine.tsx';
import { UploadItemRow } from './transfers/upload-list/UploadItemRow.tsx';
import { newUploadRow } from './transfers/upload-list/uploadRow.ts';
import { askToConfirm, InlineNotice, QuestionHost } from './ui/index.ts';
import { browsePreferencesStore, folderOf, inspectorStore, type ToolDialogProps } from './window/index.ts';

// A browser that obeys the mark shows "invoice-exe.jpg".
const name = 'invoice-\u202egpj.exe';
/**
 * The mark is replaced one for one by U+FFFD and the letters keep their stored order, so the real
 * ending ".exe" stays last.
 */
const shown = 'invoice-\ufffdgpj.exe';
/**
 * Holds the mark twice, in the folder and in the file name, so a place that shows the whole key
 * passes only if both are replaced.
 */
const key = `from \u202eada/${name}`;

/** The texts and tooltips of the page in which a mark still turns the direction of writing. */
function turnedTexts(): string[] {
  // The union takes text nodes and `title` attributes below the body. Other attributes, such as
  // `aria-label`, are not looked at.
  const texts = document.evaluate('//body//text() | //body//@title', document);
  const turned: string[] = [];
  // `iterateNext` throws if the document changes during the walk, so this loop must stay
  // synchronous.
  for (let text = texts.iterateNext(); text; text = texts.iterateNext()) {
    if (text.nodeValue?.includes('\u202e')) turned.push(text.nodeValue);
  }
  // Returns the texts themselves rather than a boolean, so that a failed `toEqual([])` prints what
  // was found.
  return turned;
}

/**
 * Fills the handlers that the components require; no test looks at its calls.
 */
const act = vi.fn();
/**
 * Each key completes the title of its test, as in "a name in a notice does not turn its own end
 * round". The casts let an entry give just a few fields of the real data.
 */
const places: Record<string, ReactNode> = {
  'found in all buckets': (
    <FoundRow id="" object={{ bucketName: '', key, size: 1 } as never} isHighlighted={false} onOpen={act} />
  ),
  'found in a bucket': (
    <KeySearchResultOption
      id=""
      result={{ key, size: 1, isFolder: false } as never}
      isHighlighted={false}
      onHighlight={act}
      onChoose={act}
    />
  ),
  'in the palette': (
    <PaletteRow
      item={{ id: '', title: key, kind: 'entity', opens: { kind: 'object' } } as never}
      isHighlighted={false}
    />
  ),
  'of a transfer': <PathLine text={`Download s3://photos/${key}`} />,
  'of an upload': (
    <UploadItemRow
      id={1}
      row={{ ...newUploadRow(key), bucketName: name }}
      actions={{} as never}
      position={1}
    />
  ),
  'of a bucket': <BucketRow name={name} isActive isSidebarOpen isTabStop onSelect={act} />,
  'of a bucket with its settings': (
    <AdvancedFeaturesDialog
      {...({
        bucketName: name,
        isOpen: true,
        tab: 'multipart',
      } as Partial<ToolDialogProps> as ToolDialogProps)}
    />
  ),
  'in a review': (
    <ReviewBody
      review={
        {
          request: { resource: `s3://photos/${key}` },
          estimate: { permissions: [], costs: [], assumptions: [] },
        } as never
      }
    />
  ),
  'in a notice': <InlineNotice>Could not read {name}</InlineNotice>,
  'of a tab': (
    <AccountTabItem
      tab={{ id: '', accountId: '', selectedBucket: name, currentPath: '' }}
      account={undefined}
      isActive
      isLive
      isSwitching={false}
      isReachable
      onActivate={act}
      onClose={act}
    />
  ),
  'in a question': <QuestionHost />,
};

test.each(Object.entries(places))('a name %s does not turn its own end round', async (place, element) => {
  await render(inWindow(element));
  // The host has nothing to show until a question is asked, so this comes after the drawing. The
  // answer is not awaited, because nobody gives one here and the test would hang.
  if (place === 'in a question') void askToConfirm({ title: name, message: name, confirmLabel: 'Yes' });
  // Has to come before the check below: a page that has not drawn the name yet would have no
  // turned text either. `first()` allows for a name that stands there more than once, as in the
  // question's title and message.
  await expect.element(page.getByText(shown).first()).toBeVisible();
  expect(turnedTexts()).toEqual([]);
});

test('the listing, its tools and their messages show a hostile name as it is, and use it unchanged', async () => {
  // The error repeats the raw name, so the message from a failed request is put to the test as
  // well.
  const downloadObject = vi.fn(async () => ({ success: false as const, error: `No place for ${name}.` }));
  answerApi({
    listObjectsForBucket: listingOf(() => [key]),
    downloadObject,
    // The name is both key and value here, and in the tags below, so neither side can be missed.
    getObjectMetadata: async () => ({ success: true, metadata: { userMetadata: { [name]: name } } }),
    getObjectTagging: async () => ({ success: true, tags: [{ key: name, value: name }] }),
  });
  review.mockResolvedValue(true);
  credentialsStore.setState({ accessKeyId: 'AKIA1', buckets: ['photos'] });
  regionStore.setState({ region: 'eu-west-1' });
  // Selects the hostile object in the open inspector before the first drawing.
  inspectorStore.setState({ open: true, selectedObjectKey: key });
  // Sets the stored view mode before it returns the element. Without an argument it clears the
  // modes of all buckets, so the first drawing does not depend on an earlier choice.
  const browser = (viewMode?: 'gallery') => {
    browsePreferencesStore.setState({ viewModeByBucket: viewMode ? { photos: viewMode } : {} });
    return inWindow(
      <div style={{ height: 600 }}>
        <BucketObjectsList
          selectedBucket="photos"
          currentPath={folderOf(key)}
          requestedTool={undefined}
          onToolOpened={act}
          onCurrentPathChange={act}
        />
      </div>,
    );
  };
  const screen = await render(browser());
  await expect.element(page.getByRole('cell', { name: shown })).toBeVisible();
  expect(turnedTexts()).toEqual([]);
  // The button is looked up by the raw name, unlike the cell above, which is found by its visible
  // form.
  await page.getByRole('button', { name: `Download ${name}` }).click();
  const toast = page.getByRole('alert').filter({ hasText: 'No place for' });
  await expect.element(toast).toHaveTextContent(`No place for ${shown}.`);
  // The replacement is for display only: a key with U+FFFD in it would address a different object.
  expect(downloadObject).toHaveBeenCalledWith({ bucketName: 'photos', key });
  await page.getByRole('button', { name: `Delete ${name}` }).click();
  await expect.element(page.getByRole('dialog').getByText(shown)).toBeVisible();
  expect(turnedTexts()).toEqual([]);
  // Leaves the question without deleting, before the same listing is drawn again as a gallery.
  await userEvent.keyboard('{Escape}');
  await screen.rerender(browser('gallery'));
  await expect.element(page.getByRole('gridcell').getByText(shown)).toBeVisible();
  expect(turnedTexts()).toEqual([]);
});
