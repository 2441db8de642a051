/*
 * Runs dialogs, confirmations and a sheet in a real browser page, and checks where the focus goes,
 * what asks them to close, and where they lie. Small components hold the state that a caller would
 * hold, so a test clicks through a sequence and then looks at the page; mocks record the calls
 * where only the request matters. `expect.element` tries again until its condition holds, so it
 * also serves as the wait between two steps, whereas a plain `expect` looks once.
 */
import { type ReactNode, useState } from 'react';
import { flushSync } from 'react-dom';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { untilStill } from '../testing/index.ts';
import {
  Button,
  ConfirmDialog,
  type ConfirmDialogProps,
  Dialog,
  DialogContent,
  DialogDescription,
  DialogTitle,
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
  Sheet,
  SheetContent,
  SheetTitle,
  ToastProvider,
  useToast,
} from './index.ts';

/**
 * Exact, as a name otherwise matches in part: "Delete" would also find "Delete a.txt".
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * Without a name it matches whichever dialog there is, so its absence means that none is left.
 */
const dialog = (name?: string) => page.getByRole('dialog', name === undefined ? {} : { name });

interface ExampleProps {
  title: string;
  isOpen?: boolean;
  onClose: () => void;
  children?: ReactNode;
}

/**
 * `onClose` gets what `onOpenChange` passes on, which is `false` when the dialog asks to close.
 * The dialog stays until the caller changes `isOpen`.
 */
function Example({ title, isOpen = true, onClose, children }: ExampleProps) {
  return (
    <Dialog open={isOpen} onOpenChange={onClose}>
      <DialogContent>
        <DialogTitle>{title}</DialogTitle>
        <DialogDescription>What it is for</DialogDescription>
        {children}
      </DialogContent>
    </Dialog>
  );
}

/** A menu opens the first dialog, and that one makes way for the second, as the command palette does. */
function Chain({ areKept }: { areKept: boolean }) {
  // One state for both dialogs, so the first closes in the same render that opens the second. With
  // `areKept` the closed one stays mounted with `isOpen` false; without, it is unmounted at once.
  const [shown, setShown] = useState<'first' | 'second'>();
  return (
    <>
      <DropdownMenu>
        <DropdownMenuTrigger>Menu</DropdownMenuTrigger>
        <DropdownMenuContent>
          <DropdownMenuItem onSelect={() => setShown('first')}>Open first</DropdownMenuItem>
        </DropdownMenuContent>
      </DropdownMenu>
      {(areKept || shown === 'first') && (
        <Example title="First" isOpen={shown === 'first'} onClose={() => setShown(undefined)}>
          <input aria-label="Name" />
          <Button onClick={() => setShown('second')}>Open second</Button>
        </Example>
      )}
      {(areKept || shown === 'second') && (
        <Example title="Second" isOpen={shown === 'second'} onClose={() => setShown(undefined)} />
      )}
    </>
  );
}

// By the time the second dialog closes, the button that opened it is gone with the first, and so
// is the menu item before it. The focus has to go back along the whole chain to the menu's
// trigger.
test.each([
  { change: 'closes', areKept: true },
  { change: 'is taken away', areKept: false },
])('gives the focus back to the menu when the dialog that led to it $change', async ({ areKept }) => {
  await render(<Chain areKept={areKept} />);
  await button('Menu').click();
  await page.getByRole('menuitem').click();
  await expect.element(dialog('First')).toBeVisible();
  await expect.element(page.getByRole('textbox')).toHaveFocus();
  await button('Open second').click();
  await expect.element(dialog('Second')).toBeVisible();
  // It was given no children that could take the focus, so the dialog itself has it, not its close
  // button.
  await expect.element(dialog('Second')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog()).not.toBeInTheDocument();
  await expect.element(button('Menu')).toHaveFocus();
});

/**
 * Set by `Work` whenever it renders, so that a test can end the work from outside.
 */
let endWork: () => void;

/** A question comes once the button is disabled, and before its work. */
function Work() {
  // Goes from idle to begins, asks, runs and back to idle. The button is enabled only when idle;
  // the question is open only at "asks".
  const [stage, setStage] = useState<'idle' | 'begins' | 'asks' | 'runs'>('idle');
  endWork = () => setStage('idle');
  const begin = () => {
    // Puts the disabled button on the page before the question opens. Without `flushSync`, React
    // would batch both updates and render "asks" alone, and the button would never be disabled
    // ahead of the question.
    flushSync(() => setStage('begins'));
    setStage('asks');
  };
  return (
    <Example title="Work" onClose={() => {}}>
      <Button disabled={stage !== 'idle'} onClick={begin}>
        Begin
      </Button>
      {confirmation({ open: stage === 'asks', onConfirm: () => setStage('runs'), onOpenChange: endWork })}
    </Example>
  );
}

// After Delete the work runs and "Begin" is still disabled, so the dialog around it holds the
// focus until `endWork` enables the button. Cancel goes straight to idle, and the button has the
// focus back without that stop.
test('a dialog has the focus of a button while that is disabled', async () => {
  await render(<Work />);
  await button('Begin').click();
  await button('Delete').click();
  await expect.element(dialog('Delete bucket?')).not.toBeInTheDocument();
  await expect.element(dialog('Work')).toHaveFocus();
  endWork();
  await expect.element(button('Begin')).toHaveFocus();

  await button('Begin').click();
  await button('Cancel').click();
  await expect.element(dialog('Delete bucket?')).not.toBeInTheDocument();
  await expect.element(button('Begin')).toHaveFocus();
});

/** What is deleted goes with the button that has asked for it. */
function Files() {
  // "done" closes the question and removes the button in one render, so there is nothing left to
  // hand the focus to.
  const [stage, setStage] = useState<'idle' | 'asks' | 'done'>('idle');
  return (
    <Example title="Files" onClose={() => {}}>
      {stage !== 'done' && <Button onClick={() => setStage('asks')}>Delete a.txt</Button>}
      {confirmation({ open: stage === 'asks', onConfirm: () => setStage('done') })}
    </Example>
  );
}

test('leaves the focus in the dialog beneath when the button that has it to get back is gone', async () => {
  await render(<Files />);
  await button('Delete a.txt').click();
  await button('Delete').click();
  await expect.element(dialog('Delete bucket?')).not.toBeInTheDocument();
  await expect.element(dialog('Files')).toHaveFocus();
});

test.each([
  { way: 'Escape', close: () => userEvent.keyboard('{Escape}') },
  { way: 'its close button', close: () => button('Close').click() },
  {
    way: 'a click beside it',
    // Near the window's top left corner, which the dialog does not reach.
    close: () => userEvent.click(document.documentElement, { position: { x: 5, y: 5 } }),
  },
])('asks to close by $way', async ({ close }) => {
  // The mock changes no state, so the dialog stays open; only the request to close is checked.
  const onClose = vi.fn();
  await render(<Example title="Open" onClose={onClose} />);
  await close();
  expect(onClose).toHaveBeenCalledWith(false);
});

function MoveButton({ onUndo }: { onUndo: () => void }) {
  const { push } = useToast();
  return (
    <Button
      // The toast does not leave by itself while a busy machine takes its time.
      onClick={() => push({ title: 'Moved', duration: 60_000, action: { label: 'Undo', onClick: onUndo } })}
    >
      Move
    </Button>
  );
}

// The toast lies outside the dialog, so a click on it could pass for a click beside the dialog and
// close it.
test('stays open while a toast over it is used', async () => {
  const onUndo = vi.fn();
  const onClose = vi.fn();
  await render(
    <ToastProvider>
      <Example title="Open" onClose={onClose}>
        <MoveButton onUndo={onUndo} />
      </Example>
    </ToastProvider>,
  );
  await button('Move').click();
  await untilStill();
  await button('Undo').click();
  expect(onUndo).toHaveBeenCalledOnce();
  expect(onClose).not.toHaveBeenCalled();
});

// A width class from the caller replaces the default one, while an unrelated class such as `p-8`
// leaves the default of 512 px.
test.each([
  { className: 'max-w-[680px]', width: 680 },
  { className: 'p-8', width: 512 },
])('is $width px wide with the class $className', async ({ className, width }) => {
  await render(
    <Dialog open>
      <DialogContent className={className} aria-describedby={undefined}>
        <DialogTitle>Wide</DialogTitle>
      </DialogContent>
    </Dialog>,
  );
  // `offsetWidth` is the layout width, which a scaling animation does not change, so there is no
  // need to wait for the end of one.
  expect((dialog().element() as HTMLElement).offsetWidth).toBe(width);
});

// The dialog is 170 × 4 = 680 px high. In the first window it stays centred: (800 − 680) / 2 = 60
// px are left below it, so it ends at 740. In the second it ends 24 px above the 100 px kept for
// toasts: 600 − 100 − 24 = 476.
test.each([
  [1280, 800, 740],
  [900, 600, 476],
])('in a window of %i × %i, it gives way to toasts that would cover it', async (width, height, bottom) => {
  await page.viewport(width, height);
  const { style } = document.documentElement;
  style.setProperty('--spacing-sidebar', '304px');
  style.setProperty('--spacing-toasts', '100px');
  // The properties sit on the page's root, which outlives the test, so they would otherwise shift
  // the dialogs of later ones.
  onTestFinished(() => document.documentElement.removeAttribute('style'));
  await render(
    <Dialog open>
      <DialogContent className="h-170 max-w-dialog" aria-describedby={undefined}>
        <DialogTitle>Many fields</DialogTitle>
      </DialogContent>
    </Dialog>,
  );
  // Unlike `offsetWidth`, the rectangle read next includes transforms, so it is right only once
  // nothing moves.
  await untilStill();
  expect(dialog().element().getBoundingClientRect().bottom).toBe(bottom);
});

test('a sheet fills the right edge of the window, at most 24 rem wide', async () => {
  await render(
    <Sheet open>
      <SheetContent aria-describedby={undefined}>
        <SheetTitle>Details</SheetTitle>
      </SheetContent>
    </Sheet>,
  );
  // Measured against the window as it is, so the test holds at any size that has room for 24 × 16
  // = 384 px.
  const { offsetLeft, offsetTop, offsetWidth, offsetHeight } = dialog().element() as HTMLElement;
  expect([offsetLeft + offsetWidth, offsetTop, offsetWidth, offsetHeight]).toEqual([
    window.innerWidth,
    0,
    384,
    window.innerHeight,
  ]);
});

/**
 * An open confirmation whose defaults give way to `props`, as these are spread last. Components
 * further up may call it, since they run only when a test renders them.
 */
const confirmation = (props: Partial<ConfirmDialogProps>) => (
  <ConfirmDialog
    open
    onOpenChange={() => {}}
    title="Delete bucket?"
    description={<p>Its 12 objects are deleted with it.</p>}
    confirmLabel="Delete"
    onConfirm={() => {}}
    {...props}
  />
);

test('a confirmation has its focus on Cancel, or on the button that does it', async () => {
  await render(confirmation({}));
  await expect.element(button('Cancel')).toHaveFocus();
  // Finding the button by this name also shows that `confirmAriaLabel` replaces the visible label
  // while nothing is pending.
  await render(confirmation({ initialFocus: 'confirm', confirmAriaLabel: 'Delete the bucket' }));
  await expect.element(button('Delete the bucket')).toHaveFocus();
});

// Without a `backgroundLabel`, pending holds the dialog: `ConfirmDialog` hides the close button,
// disables Cancel and drops requests to close.
test('a pending confirmation can neither be closed nor confirmed again', async () => {
  const onOpenChange = vi.fn();
  const onConfirm = vi.fn();
  const all = { onOpenChange, onConfirm, pendingLabel: 'Deleting' };
  const screen = await render(confirmation(all));
  await button('Delete').click();
  expect(onConfirm).toHaveBeenCalledOnce();

  await screen.rerender(confirmation({ ...all, isPending: true }));
  await expect.element(button('Close')).not.toBeInTheDocument();
  await expect.element(button('Cancel')).toBeDisabled();
  await expect.element(button('Deleting')).toBeDisabled();
  // Both buttons are disabled and the close button is gone, so Tab finds nothing to move to and
  // the focus stays on the dialog.
  await userEvent.keyboard('{Escape}{Tab}{Tab}{Tab}');
  await expect.element(dialog()).toHaveFocus();
  await userEvent.click(document.documentElement, { position: { x: 5, y: 5 } });
  expect(onOpenChange).not.toHaveBeenCalled();

  await screen.rerender(confirmation({ ...all, isPending: true, overlayMessage: 'Deleting 12 objects…' }));
  await expect.element(page.getByRole('status')).toHaveTextContent('Deleting 12 objects…');

  // No longer pending, so Cancel works again. That the mock has then been called exactly once
  // shows that no earlier attempt got through.
  await screen.rerender(confirmation({ ...all, confirmDisabled: true }));
  await expect.element(button('Delete')).toBeDisabled();
  await button('Cancel').click();
  expect(onOpenChange).toHaveBeenCalledExactlyOnceWith(false);
});

function PendingDeletion({ onPending }: { onPending: () => void }) {
  const [isPending, setPending] = useState(false);
  const confirm = () => {
    // The button must be disabled on the page before `onPending` runs, as that reads the focused
    // element within the same click.
    flushSync(() => setPending(true));
    onPending();
  };
  return confirmation({ isPending, onConfirm: confirm });
}

test('a dialog has the keyboard as soon as its pressed button is disabled', async () => {
  const focused: (Element | null)[] = [];
  await render(<PendingDeletion onPending={() => focused.push(document.activeElement)} />);
  await button('Delete').click();
  // A plain `expect` on what was recorded during the click: a focus that reached the dialog only
  // later would fail here.
  expect(focused).toEqual([dialog().element()]);
});

function Deletion({ onConfirm, isFirst = false }: { onConfirm?: () => void; isFirst?: boolean }) {
  const [open, setOpen] = useState(true);
  const confirm = () => {
    onConfirm?.();
    setOpen(false);
    // In a later task, so that the closing is rendered first. Set in the same handler, `true`
    // would simply win over `false` and the dialog would never close.
    if (isFirst) setTimeout(() => setOpen(true));
  };
  return confirmation({ open, onConfirm: confirm });
}

/**
 * The button lies in the window's corner, so one click position hits it while the dialog is closed
 * and falls beside the dialog while it is open.
 */
function Opener() {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <Button className="fixed top-0 left-0" onClick={() => setOpen(true)}>
        Open
      </Button>
      <Example title="Opened" isOpen={isOpen} onClose={() => setOpen(false)} />
    </>
  );
}

test('the second click of a double click on what opened it does not close it again', async () => {
  await render(<Opener />);
  // Gives every event the same time, so two clicks count as a double click however long the
  // machine takes between them.
  const time = vi.spyOn(Event.prototype, 'timeStamp', 'get').mockReturnValue(0);
  onTestFinished(() => time.mockRestore());
  const click = () => userEvent.click(document.documentElement, { position: { x: 5, y: 5 } });
  await click();
  await expect.element(dialog()).toHaveFocus();
  await click();
  await expect.element(dialog()).toHaveFocus();
  // A second later by the events' clock, the next click is one of its own and may close the
  // dialog.
  time.mockReturnValue(1_000);
  // Were it closed, this would open it.
  await click();
  await expect.element(dialog()).not.toBeInTheDocument();
});

// `Deletion` never sets `isPending`, so it is not the loading state that keeps the second click
// from confirming.
test('a double click confirms once', async () => {
  const onConfirm = vi.fn();
  await render(<Deletion onConfirm={onConfirm} />);
  await button('Delete').dblClick();
  await expect.element(dialog()).not.toBeInTheDocument();
  expect(onConfirm).toHaveBeenCalledOnce();
});

// Delete was pressed last, so the focus on Cancel shows that the initial focus was set again on
// reopening.
test('a dialog that opens again while it fades starts anew', async () => {
  await render(<Deletion isFirst />);
  await button('Delete').click();
  await expect.element(button('Cancel')).toHaveFocus();
});
