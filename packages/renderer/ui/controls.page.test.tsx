import { Plus } from 'lucide-react';
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { expectAccessible, untilStill } from '../testing/index.ts';
import {
  Button,
  Checkbox,
  FieldHint,
  IconButton,
  Input,
  Label,
  Progress,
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
  await button.click({ force: true });
  expect(save).not.toHaveBeenCalled();
  const link = page.getByRole('link', { name: 'Open' });
  await expect.element(link).toHaveAttribute('aria-busy', 'true');
  await link.click({ force: true });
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
  await expect.element(field).toHaveFocus();
});

test("an icon's button names itself to the keyboard, but not when a click gives the focus back", async () => {
  await render(<Adder />);
  const tooltip = page.getByRole('tooltip');
  await userEvent.keyboard('{Tab}');
  await expect.element(tooltip).toHaveTextContent('Add a tag (Ctrl+T)');
  await expectAccessible();
  await userEvent.keyboard('{Enter}');
  await expect.element(tooltip).not.toBeInTheDocument();
  await page.getByRole('button', { name: 'Done' }).click();
  await expect.element(page.getByRole('button', { name: 'Add tag' })).toHaveFocus();
  await new Promise((resolve) => setTimeout(resolve, 400));
  await expect.element(tooltip).not.toBeInTheDocument();
});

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
  await expect.element(page.getByRole('option', { name: 'Ireland' })).toHaveFocus();
  await expectAccessible(page.getByRole('listbox').element());
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(page.getByRole('option', { name: 'Frankfurt' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  expect(choose).toHaveBeenCalledWith('eu-central-1');
  await expect.element(trigger).toHaveTextContent('Frankfurt');
  await expect.element(trigger).toHaveFocus();
});

test('what scrolls can be reached and moved with the keyboard', async () => {
  await render(
    <ScrollArea className="h-20">
      <p className="h-96">A long text</p>
    </ScrollArea>,
  );
  const view = document.querySelector('[data-slot=scroll-area-viewport]')!;
  await userEvent.keyboard('{Tab}');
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
  await expect.element(page.getByRole('separator')).not.toBeInTheDocument();
  const versioning = page.getByRole('switch', { name: 'Versioning' });
  await page.getByText('Versioning').click();
  await expect.element(versioning).not.toBeChecked();
  await expectAccessible();
});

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
          onClick={() => {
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
