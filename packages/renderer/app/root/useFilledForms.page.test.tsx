/*
 * Runs the hook in a real page beside a dialog with a form and a search field outside it. The
 * paragraph shows the hook's answer as a word, which the test follows through typing, sending,
 * typing again and closing.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Dialog, DialogContent, DialogTitle, Input } from '../../ui/index.ts';
import { useFilledForms } from './useFilledForms.ts';

function Example() {
  const [isOpen, setOpen] = useState(true);
  const [name, setName] = useState('');
  return (
    <>
      <p>{useFilledForms() ? 'filled' : 'empty'}</p>
      <input aria-label="Search" />
      <Dialog open={isOpen} onOpenChange={setOpen}>
        <DialogContent>
          <DialogTitle>New folder</DialogTitle>
          <form onSubmit={(event) => event.preventDefault()}>
            <Input aria-label="Name" value={name} onChange={(event) => setName(event.target.value)} />
            <button type="submit">Create</button>
          </form>
        </DialogContent>
      </Dialog>
    </>
  );
}

test('what was entered in a dialog counts until it was sent off, or the dialog is closed', async () => {
  await render(<Example />);
  const state = () => document.querySelector('p')!.textContent;
  const name = page.getByLabelText('Name');
  expect(state()).toBe('empty');
  await name.fill('trip');
  await expect.poll(state).toBe('filled');
  // The answer has just drawn the component anew, and the typed text must outlive that.
  await expect.element(name).toHaveValue('trip');
  // Sending does not close this dialog, so the same form can be filled a second time.
  await page.getByRole('button', { name: 'Create' }).click();
  await expect.poll(state).toBe('empty');
  await name.fill('trips');
  await expect.poll(state).toBe('filled');
  await page.getByRole('button', { name: 'Close' }).click();
  await expect.poll(state).toBe('empty');
  // This field is in no dialog's form, so typing in it must leave the answer alone.
  await page.getByLabelText('Search').fill('film');
  expect(state()).toBe('empty');
});
