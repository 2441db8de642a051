/*
 * Mounts the hook in an empty component and compares the whole sequence of lists the program was
 * told, so a superfluous call fails as much as a missing one.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { answerApi, editPolicy } from '../../testing/index.ts';
import { forgetAccessEdits } from '../../window/index.ts';
import { useUnsavedEdits } from './useUnsavedEdits.ts';

function Root() {
  useUnsavedEdits();
  return null;
}

test('the program hears of the first unsaved edit, and when none is left', async () => {
  const tellOfUnsavedEdits = vi.fn(async () => {});
  answerApi({ tellOfUnsavedEdits });
  await render(<Root />);
  editPolicy('a');
  editPolicy('ab');
  // The second edit adds no call, because "has edits" was already true after the first.
  await expect.poll(() => tellOfUnsavedEdits.mock.calls).toEqual([[[]], [['permissions']]]);
  forgetAccessEdits('photos');
  await expect.poll(() => tellOfUnsavedEdits.mock.calls).toEqual([[[]], [['permissions']], [[]]]);
});
