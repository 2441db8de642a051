/*
 * Walks through one session with the field inside a form inside a dialog, since all three react to
 * Enter or Escape. The steps build on each other: text, focus and the state of the list carry over
 * from one to the next.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { expectAccessible } from '../testing/index.ts';
import { Dialog, DialogContent, DialogDescription, DialogTitle, SuggestingInput } from './index.ts';

const submit = vi.fn();

function TagDialog() {
  const [key, setKey] = useState('');
  const [isOpen, setIsOpen] = useState(true);
  return (
    <Dialog open={isOpen} onOpenChange={setIsOpen}>
      <DialogContent>
        <DialogTitle>Tags</DialogTitle>
        <DialogDescription>Of an object</DialogDescription>
        <form action={() => submit(key)}>
          <SuggestingInput
            aria-label="Key"
            value={key}
            onValueChange={setKey}
            suggestions={['stage', 'Environment', 'owner']}
          />
        </form>
      </DialogContent>
    </Dialog>
  );
}

test('offers what fits, and takes what is typed as well', async () => {
  await render(<TagDialog />);
  const field = page.getByRole('combobox', { name: 'Key' });
  // A function, so that each poll reads the options anew.
  const options = () =>
    page
      .getByRole('option')
      .elements()
      .map(({ textContent }) => textContent);
  await field.click();
  await expect.poll(options).toEqual(['stage', 'Environment', 'owner']);
  // Case does not count: "en" is found in "Environment", but neither in "stage" nor in "owner".
  await userEvent.keyboard('en');
  await expect.poll(options).toEqual(['Environment']);
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(page.getByRole('option')).toHaveAttribute('aria-selected', 'true');
  // Looks at the whole body, because the dialog and the list are rendered in portals.
  await expectAccessible(document.body);
  await userEvent.keyboard('{Enter}');
  await expect.element(field).toHaveValue('Environment');
  await expect.poll(options).toEqual([]);
  // Enter took the highlighted suggestion, so it must not have reached the form.
  expect(submit).not.toHaveBeenCalled();

  // "o" fits "Environment" as well as "owner", so the option is picked by its name.
  await field.fill('o');
  await page.getByRole('option', { name: 'owner' }).click();
  await expect.element(field).toHaveValue('owner');
  await expect.element(field).toHaveFocus();

  await field.fill('ow');
  await expect.poll(options).toEqual(['owner']);
  await userEvent.tab();
  await expect.poll(options).toEqual([]);
  await field.click();
  await expect.poll(options).toEqual(['owner']);
  // The first Escape closes just the list; the dialog needs another one, further down.
  await userEvent.keyboard('{Escape}');
  await expect.poll(options).toEqual([]);
  await expect.element(page.getByRole('dialog')).toBeVisible();
  await userEvent.keyboard('{Enter}');
  // With no suggestion highlighted, Enter submits what was typed. Comparing all calls also proves
  // that nothing was submitted before.
  await expect.poll(() => submit.mock.calls).toEqual([['ow']]);
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
});
