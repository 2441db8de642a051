/*
 * Tries the kit's controls in the browser with mouse, keyboard and wheel, each test rendering just
 * what it needs. The checks go by role, accessible name and focus, so they hold to what a user or
 * a screen reader meets rather than to markup. `Search` and `Adder` at the end keep the state that
 * their tests need, and several tests also run `expectAccessible` on what is shown.
 */
import { Plus } from 'lucide-react';
import { type FormEvent, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { expectAccessible, untilStill } from '../testing/index.ts';
import {
  Button,
  Checkbox,
  CollapsibleSection,
  FieldHint,
  IconButton,
  Input,
  Label,
  Progress,
  RadioGroup,
  RadioGroupOption,
  ScrollArea,
  SearchField,
  Select,
  SelectContent,
  SelectGroup,
  SelectItem,
  SelectLabel,
  SelectTrigger,
  SelectValue,
  Separator,
  Switch,
  Textarea,
} from './index.ts';

// Missing, NaN and negative values count as 0, and anything above 100 as 100: 150 is reported as
// 100.
test.each([
  [undefined, 0],
  [null, 0],
  [Number.NaN, 0],
  [-5, 0],
  [72, 72],
  [150, 100],
])('a progress of %s shows and reports %i', async (value, reported) => {
  await render(<Progress aria-label="Upload" value={value} className="w-25" />);
  const bar = page.getByRole('progressbar', { name: 'Upload' });
  await expect.element(bar).toHaveAttribute('aria-valuenow', `${reported}`);
  const filled = bar.element().querySelector('[data-slot=progress-indicator]')!;
  await untilStill();
  // The bar is `w-25`, which is 100 pixels wide, so one pixel is one percent: for 72 the filled
  // part must end 72 pixels from the bar's left edge.
  expect(filled.getBoundingClientRect().right - bar.element().getBoundingClientRect().left).toBeCloseTo(
    reported,
  );
});

test('a button whose work runs says so and cannot be pressed again', async () => {
  const save = vi.fn();
  await render(
    <>
      <Button loading loadingText="Saving" onClick={save}>
        Save
      </Button>
      <Button loading asChild>
        <a href="#top">Open</a>
      </Button>
    </>,
  );
  const button = page.getByRole('button', { name: 'Saving' });
  await expect.element(button).toBeDisabled();
  await expect.element(button).toHaveAttribute('aria-busy', 'true');
  // Without `force` the click would wait for the button to become enabled, which it does not.
  await button.click({ force: true });
  expect(save).not.toHaveBeenCalled();
  const link = page.getByRole('link', { name: 'Open' });
  await expect.element(link).toHaveAttribute('aria-busy', 'true');
  await link.click({ force: true });
  // A link has no disabled state of its own; had the click been followed, the hash would now be
  // `#top`.
  expect(location.hash).toBe('');
});

test('a search field offers to clear what is typed, and its keys while nothing is', async () => {
  await render(<Search />);
  const field = page.getByRole('searchbox', { name: 'Search objects' });
  const clear = page.getByRole('button', { name: 'Clear search' });
  await expect.element(page.getByText('Ctrl K')).toBeVisible();
  await expect.element(clear).not.toBeInTheDocument();
  await field.fill('reports');
  await expect.element(page.getByText('Ctrl K')).not.toBeInTheDocument();
  await clear.click();
  await expect.element(field).toHaveValue('');
  // The clear button vanishes together with the text, so the focus has to move to the field or it
  // would be lost.
  await expect.element(field).toHaveFocus();
});

// Both ways end in the same `onClick` of Done; what differs is the input just before the focus
// returns, a mouse click or the Enter key.
test.each([
  ['click', () => page.getByRole('button', { name: 'Done' }).click()],
  ['key', () => userEvent.keyboard('{Enter}')],
])(
  "an icon's button names itself to the keyboard, but not when a %s gives the focus back",
  async (_, close) => {
    await render(<Adder />);
    const tooltip = page.getByRole('tooltip');
    await userEvent.keyboard('{Tab}');
    await expect.element(tooltip).toHaveTextContent('Add a tag (Ctrl+T)');
    await expectAccessible();
    await userEvent.keyboard('{Enter}');
    // Enter presses the button, and Done takes the focus as it appears, so the tooltip has to go.
    await expect.element(tooltip).not.toBeInTheDocument();
    await expect.element(page.getByRole('button', { name: 'Done' })).toHaveFocus();
    await close();
    await expect.element(page.getByRole('button', { name: 'Add tag' })).toHaveFocus();
    // A tooltip waits 300 ms by default in `TooltipProvider`. Looking at once would miss one that
    // is still on its way, so this waits 400 ms first.
    await new Promise((resolve) => setTimeout(resolve, 400));
    await expect.element(tooltip).not.toBeInTheDocument();
  },
);

test('a list is chosen from with the keyboard', async () => {
  const choose = vi.fn();
  await render(
    <Select defaultValue="eu-west-1" onValueChange={choose}>
      <SelectTrigger aria-label="Region">
        <SelectValue />
      </SelectTrigger>
      <SelectContent>
        <SelectGroup>
          <SelectLabel>Europe</SelectLabel>
          <SelectItem value="eu-west-1">Ireland</SelectItem>
          <SelectItem value="eu-central-1">Frankfurt</SelectItem>
        </SelectGroup>
      </SelectContent>
    </Select>,
  );
  const trigger = page.getByRole('combobox', { name: 'Region' });
  await expect.element(trigger).toHaveTextContent('Ireland');
  await userEvent.keyboard('{Tab}{Enter}');
  // The list opens with the focus on the chosen option, which is why a single ArrowDown leads from
  // Ireland to Frankfurt.
  await expect.element(page.getByRole('option', { name: 'Ireland' })).toHaveFocus();
  await expectAccessible(page.getByRole('listbox').element());
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(page.getByRole('option', { name: 'Frankfurt' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  expect(choose).toHaveBeenCalledWith('eu-central-1');
  await expect.element(trigger).toHaveTextContent('Frankfurt');
  await expect.element(trigger).toHaveFocus();
});

test('one of several choices is made with the keyboard or a click on its text, and Enter confirms the form', async () => {
  const choose = vi.fn();
  // Keeps the submitted form from reloading the page that the test runs in.
  const save = vi.fn((event: FormEvent) => event.preventDefault());
  await render(
    <form onSubmit={save}>
      <RadioGroup aria-label="Access" defaultValue="read" onValueChange={choose}>
        <RadioGroupOption value="read" title="Read-only" description="Nothing can change." />
        <RadioGroupOption
          value="write"
          title="Read & write"
          description="Saves go to S3."
          disabledReason="The profile is read-only."
        />
        <RadioGroupOption card value="ask" title="Ask" />
      </RadioGroup>
      <Button type="submit">Save</Button>
    </form>,
  );
  await expectAccessible();
  const radio = (name: string) => page.getByRole('radio', { name, exact: true });
  await expect.element(radio('Read & write')).toBeDisabled();
  await expect
    .element(radio('Read & write'))
    .toHaveAccessibleDescription('Saves go to S3. The profile is read-only.');
  // Tab enters the group at the checked option, `read`. ArrowDown passes over the disabled `write`
  // to `ask`, and checks it as well as focusing it.
  await userEvent.keyboard('{Tab}{ArrowDown}');
  await expect.element(radio('Ask')).toHaveFocus();
  await expect.element(radio('Ask')).toBeChecked();
  // The text belongs to the disabled option, so this click must change nothing; the list of calls
  // below would show a `write` otherwise.
  await page.getByText('Saves go to S3.').click({ force: true });
  await page.getByText('Nothing can change.').click();
  await expect.element(radio('Read-only')).toBeChecked();
  expect(choose.mock.calls).toEqual([['ask'], ['read']]);
  expect(save).not.toHaveBeenCalled();
  // Enter has to be pressed on a radio itself, as this is about confirming the form from within
  // the group.
  (radio('Read-only').element() as HTMLElement).focus();
  // `>3/` holds the key for three keydowns before it is released, and the form must still be
  // submitted just once.
  await userEvent.keyboard('{Enter>3/}');
  expect(save).toHaveBeenCalledOnce();
});

test('the wheel scrolls past a number and leaves it as it is', async () => {
  await render(
    <ScrollArea className="h-20">
      <Input type="number" aria-label="Days" defaultValue="7" />
      <p className="h-96">A long text</p>
    </ScrollArea>,
  );
  const days = page.getByLabelText('Days');
  // Browsers change a number by the wheel while its input has the focus, so it is focused first.
  await days.click();
  await userEvent.wheel(days, { delta: { y: 20 } });
  // Scrolling takes a moment, hence the poll. It also proves that the wheel had an effect, without
  // which the unchanged 7 would say nothing.
  await expect
    .poll(() => document.querySelector('[data-slot=scroll-area-viewport]')!.scrollTop)
    .toBeGreaterThan(0);
  await expect.element(days).toHaveValue(7);
});

test('a section is folded away until it is opened, unless its screen decides', async () => {
  await render(
    <>
      <CollapsibleSection title="Versions" badge={<span>(2)</span>} description="The newest first">
        From this morning
      </CollapsibleSection>
      <CollapsibleSection title="History" open={false}>
        From last year
      </CollapsibleSection>
    </>,
  );
  // The name of the header is made of title, badge and description, in this order.
  const header = page.getByRole('button', { name: 'Versions (2) The newest first' });
  await expect.element(page.getByText('From this morning')).not.toBeInTheDocument();
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(header).toHaveAttribute('aria-expanded', 'true');
  await expect.element(page.getByText('From this morning')).toBeVisible();
  await expectAccessible();
  await page.getByRole('button', { name: 'History' }).click();
  await expect.element(page.getByText('From last year')).not.toBeInTheDocument();
});

test('what scrolls can be reached and moved with the keyboard', async () => {
  await render(
    <ScrollArea className="h-20">
      <p className="h-96">A long text</p>
    </ScrollArea>,
  );
  const view = document.querySelector('[data-slot=scroll-area-viewport]')!;
  await userEvent.keyboard('{Tab}');
  // The text holds nothing that takes the focus, so Tab must land on the scrolling view itself.
  expect(document.activeElement).toBe(view);
  await userEvent.keyboard('{ArrowDown}');
  await expect.poll(() => view.scrollTop).toBeGreaterThan(0);
});

test('a form of the kit is accessible', async () => {
  await render(
    <div className="bg-surface">
      <Label htmlFor="bucket">Bucket name</Label>
      <Input id="bucket" aria-invalid aria-describedby="bucket-hint" defaultValue="Invalid Bucket" />
      <FieldHint id="bucket-hint" variant="error">
        Use lowercase letters, numbers, periods, and hyphens.
      </FieldHint>
      <Textarea aria-label="Description" placeholder="What it is for" />
      <Separator />
      <Label>
        <Checkbox checked="indeterminate" />
        Select all
      </Label>
      <Label>
        <Switch defaultChecked />
        Versioning
      </Label>
      <Button variant="destructive">Delete</Button>
      <Button variant="outline">Cancel</Button>
    </div>,
  );
  await expect.element(page.getByRole('checkbox', { name: 'Select all' })).toBePartiallyChecked();
  await expect.element(page.getByRole('alert')).toBeVisible();
  // The separator is mere decoration here and must not be announced, so no element has that role.
  await expect.element(page.getByRole('separator')).not.toBeInTheDocument();
  const versioning = page.getByRole('switch', { name: 'Versioning' });
  // The label wraps the switch, so a click on its text turns the switch, which starts on, off.
  await page.getByText('Versioning').click();
  await expect.element(versioning).not.toBeChecked();
  await expectAccessible();
});

/**
 * Holds the query, since the field shows the `value` it is given: typing and clearing both pass
 * through this state.
 */
function Search() {
  const [query, setQuery] = useState('');
  return (
    <SearchField
      label="Search objects"
      shortcut="Ctrl K"
      value={query}
      onChange={({ target }) => setQuery(target.value)}
      onClear={() => setQuery('')}
    />
  );
}

function Adder() {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <IconButton label="Add tag" title="Add a tag (Ctrl+T)" onClick={() => setIsOpen(true)}>
        <Plus />
      </IconButton>
      {isOpen && (
        <Button
          autoFocus
          onClick={() => {
            // Moves the focus while Done is still there; once `setIsOpen(false)` removes the
            // focused button, the focus would fall back to the body.
            (page.getByRole('button', { name: 'Add tag' }).element() as HTMLElement).focus();
            setIsOpen(false);
          }}
        >
          Done
        </Button>
      )}
    </>
  );
}
