/*
 * Runs the dropdown menu in a real browser with the keyboard and the mouse, and checks where the
 * focus goes and how often a choice is reported. One test walks through a menu and its submenu;
 * the others build a menu with a single row through `menuOf`, which takes the trigger and the
 * callback. `MenuWithDialog` adds a dialog that this row opens, so that a closing menu and an
 * opening dialog both lay claim to the focus.
 */
import { type ReactElement, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { expectAccessible } from '../testing/index.ts';
import {
  Button,
  Dialog,
  DialogContent,
  DialogTitle,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuRadioGroup,
  DropdownMenuRadioItem,
  DropdownMenuSub,
  DropdownMenuSubContent,
  DropdownMenuSubTrigger,
  DropdownMenuTrigger,
  Input,
} from './index.ts';

test('works from the keyboard, with a menu within it, and gives the focus back', async () => {
  const choose = vi.fn();
  await render(
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <Button>Actions</Button>
      </DropdownMenuTrigger>
      <DropdownMenuContent>
        <DropdownMenuItem disabled>Move</DropdownMenuItem>
        <DropdownMenuItem variant="destructive">Delete</DropdownMenuItem>
        <DropdownMenuSub>
          <DropdownMenuSubTrigger>Theme</DropdownMenuSubTrigger>
          <DropdownMenuSubContent>
            <DropdownMenuRadioGroup value="light" onValueChange={choose}>
              <DropdownMenuRadioItem value="light">Light</DropdownMenuRadioItem>
              <DropdownMenuRadioItem value="dark">Dark</DropdownMenuRadioItem>
            </DropdownMenuRadioGroup>
          </DropdownMenuSubContent>
        </DropdownMenuSub>
      </DropdownMenuContent>
    </DropdownMenu>,
  );
  // Tab reaches the button and Enter opens the menu. The disabled "Move" stands first but is
  // passed over, so the focus begins on "Delete".
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(page.getByRole('menuitem', { name: 'Delete' })).toHaveFocus();
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(page.getByRole('menuitem', { name: 'Theme' })).toHaveFocus();
  // ArrowRight opens the submenu and moves into it, onto its first row, which is also the checked
  // one as the group's value is "light".
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(page.getByRole('menuitemradio', { name: 'Light' })).toHaveFocus();
  await expect.element(page.getByRole('menuitemradio', { name: 'Light' })).toBeChecked();
  // With the submenu open more than one menu can match, and `element()` throws when it finds
  // several.
  await expectAccessible(page.getByRole('menu').first().element());
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(page.getByRole('menuitemradio', { name: 'Dark' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  // The group's value is fixed at "light", so the choice shows only in the callback, not in the
  // check mark.
  expect(choose).toHaveBeenCalledWith('dark');
  // Choosing in the submenu closes the outer menu too. Nothing else has taken the focus by then,
  // so `onCloseAutoFocus` lets it return to the trigger.
  await expect.element(page.getByRole('button', { name: 'Actions' })).toHaveFocus();
});

const menuOf = (trigger: ReactElement, choose?: () => void) => (
  <DropdownMenu>
    <DropdownMenuTrigger asChild>{trigger}</DropdownMenuTrigger>
    <DropdownMenuContent>
      <DropdownMenuItem onSelect={choose}>Delete</DropdownMenuItem>
    </DropdownMenuContent>
  </DropdownMenu>
);

/**
 * The dialog stands beside the menu, not within it, so it outlives the menu's closing. The
 * explicit `undefined` tells Radix that the dialog has no description on purpose.
 */
function MenuWithDialog({ onFieldFocus }: { onFieldFocus: () => void }) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      {menuOf(<Button>Actions</Button>, () => setIsOpen(true))}
      <Dialog open={isOpen}>
        <DialogContent aria-describedby={undefined}>
          <DialogTitle>Delete</DialogTitle>
          <Input aria-label="Name" onFocus={onFieldFocus} />
        </DialogContent>
      </Dialog>
    </>
  );
}

test('leaves the focus to a dialog that a row has opened', async () => {
  const focused = vi.fn();
  await render(<MenuWithDialog onFieldFocus={focused} />);
  // The first Enter opens the menu with the focus on "Delete", the second chooses that row and
  // thereby opens the dialog.
  await userEvent.keyboard('{Tab}{Enter}{Enter}');
  await expect.element(page.getByRole('textbox')).toHaveFocus();
  // The menu hands the focus back as it goes, so counting before it has left the document would
  // prove nothing.
  await expect.poll(() => document.querySelector('[role=menu]')).toBeNull();
  await userEvent.keyboard('a');
  // A field that gets it again has its text selected, and the next letter replaces that.
  expect(focused).toHaveBeenCalledOnce();
});

test('a double click chooses once', async () => {
  const choose = vi.fn();
  await render(menuOf(<Button>Actions</Button>, choose));
  await page.getByRole('button').click();
  // The second click follows when the first has already chosen the row and begun to close the
  // menu.
  await page.getByRole('menuitem').dblClick();
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
  expect(choose).toHaveBeenCalledOnce();
});

test('does not open while its button is disabled or loads', async () => {
  for (const trigger of [<Button key="" disabled />, <Button key="" loading />]) {
    const screen = await render(menuOf(trigger));
    // Without `force` the click would wait for the button to become enabled and time out.
    await page.getByRole('button').click({ force: true });
    await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
    // Both passes look for the one button on the page; a trigger left from the first would make
    // that ambiguous.
    await screen.unmount();
  }
});
