/*
 * Checks that edits reported by a page count as running work. Each report replaces the page's
 * previous one, so an empty list clears it.
 */
import { expect, it } from 'vitest';
import { BackgroundWork } from '../../connections/index.ts';
import { askAboutUnsavedEdits } from './unsavedEdits.ts';

it('the end of the program waits for unsaved edits until they are gone, or their page is', () => {
  const work = new BackgroundWork();
  const tell = askAboutUnsavedEdits(work);
  const frame = { parent: null, detached: false };
  expect(work.describeWork()).toEqual([]);
  tell(['texts', 'permissions'], { frame });
  expect(work.describeWork()).toHaveLength(2);
  tell(['texts'], { frame });
  expect(work.describeWork()).toMatchObject([{ phrase: 'edits of texts' }]);
  tell([], { frame });
  expect(work.describeWork()).toEqual([]);
  tell(['permissions'], { frame });
  // A page that is gone can no longer report an empty list, so its last report must stop counting
  // by itself.
  frame.detached = true;
  expect(work.describeWork()).toEqual([]);
});
