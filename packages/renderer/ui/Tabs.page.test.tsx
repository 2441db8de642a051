/*
 * Checks the tabs in a real browser, where focus, scrolling and computed styles are genuine. The
 * first tests share one set of four tabs and vary how it is driven: by itself, with manual
 * activation, or by a value from outside. The later ones build their own strips for layout, for a
 * panel that stays mounted and for class names.
 */
import type { ComponentProps } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { expectAccessible } from '../testing/index.ts';
import {
  Badge,
  Input,
  Tabs,
  TabsContent,
  TabsList,
  TabsTrigger,
  Tooltip,
  TooltipContent,
  TooltipTrigger,
} from './index.ts';

/**
 * The name may be just a part of the tab's, so a format finds its tab despite the hidden text
 * after it.
 */
const tab = (name: string) => page.getByRole('tab', { name });
/**
 * A locator searches anew at each use, so one serves all tests. Hidden panels have no accessible
 * role and are passed over, which leaves the one that shows.
 */
const panel = page.getByRole('tabpanel');

/** Four tabs, of which the second is disabled. */
function Access(props: ComponentProps<typeof Tabs>) {
  return (
    <Tabs {...props}>
      <TabsList aria-label="Access">
        <TabsTrigger value="acl">ACL</TabsTrigger>
        <TabsTrigger value="policy" disabled>
          Policy
        </TabsTrigger>
        <TabsTrigger value="public">Public</TabsTrigger>
        <TabsTrigger value="cors">
          CORS <Badge variant="secondary">2</Badge>
        </TabsTrigger>
      </TabsList>
      {['acl', 'policy', 'public', 'cors'].map((value) => (
        <TabsContent key={value} value={value}>
          Settings of {value}
        </TabsContent>
      ))}
    </Tabs>
  );
}

test('the arrow keys select the next tab that is not disabled, and show its panel alone', async () => {
  await render(<Access defaultValue="acl" />);
  await expectAccessible();
  // Tab enters the strip at the selected tab; the arrow then skips the disabled "Policy".
  await userEvent.keyboard('{Tab}{ArrowRight}');
  await expect.element(tab('Public')).toHaveFocus();
  await expect.element(panel).toHaveTextContent('Settings of public');
  await expect.element(panel).toHaveAccessibleName('Public');
  // Without `force` the click would wait for the tab to become enabled.
  await tab('Policy').click({ force: true });
  await expect.element(tab('Public')).toHaveAttribute('aria-selected', 'true');
  await tab('CORS 2').click();
  await expect.element(panel).toHaveTextContent('Settings of cors');
});

test('with manual activation the arrow keys only lead to a tab', async () => {
  await render(<Access defaultValue="acl" activationMode="manual" />);
  await userEvent.keyboard('{Tab}{ArrowRight}');
  await expect.element(tab('Public')).toHaveFocus();
  // The focus has moved, but the selection has not; Enter makes it follow.
  await expect.element(panel).toHaveTextContent('Settings of acl');
  await userEvent.keyboard('{Enter}');
  await expect.element(panel).toHaveTextContent('Settings of public');
});

test('the tab stays when its screen does not take another', async () => {
  const choose = vi.fn();
  await render(<Access value="acl" onValueChange={choose} />);
  await tab('Public').click();
  // The value is fixed from outside, so a click only asks for a change and the old panel stays.
  expect(choose).toHaveBeenCalledExactlyOnceWith('public');
  await expect.element(panel).toHaveTextContent('Settings of acl');
});

test('in a strip that is too narrow, the selected tab can be seen and the others are reached by clicks', async () => {
  const formats = ['CDK (TS)', 'CDK (Python)', 'CloudFormation', 'SAM', 'Terraform'];
  await render(
    <div className="relative w-60 overflow-auto" data-testid="pane">
      <Tabs defaultValue="Terraform">
        <TabsList className="w-full">
          {formats.map((format) => (
            <TabsTrigger key={format} value={format}>
              {format}
              <span className="sr-only">(a template)</span>
            </TabsTrigger>
          ))}
        </TabsList>
      </Tabs>
    </div>,
  );
  const { scrollWidth, clientWidth } = page.getByTestId('pane').element();
  // The texts for screen readers are positioned absolutely; if they escaped the strip, the pane
  // around it would scroll sideways.
  expect(scrollWidth).toBe(clientWidth);
  const strip = page.getByRole('tablist').element().getBoundingClientRect();
  // Starts at the last tab, which is selected and so has to be in view at first. Each click must
  // then bring enough of the strip into view for the neighbour on the left to be reached.
  for (const format of formats.toReversed()) {
    const { left, right } = tab(format).element().getBoundingClientRect();
    // Any overlap with the strip counts as seen. The format is compared along with the result so
    // that a failure names the tab.
    expect([format, left < strip.right && right > strip.left]).toEqual([format, true]);
    await tab(format).click();
  }
});

test('what is typed into a panel that stays mounted is still there after a look at another', async () => {
  await render(
    <Tabs defaultValue="new">
      <TabsList>
        <TabsTrigger value="new">New</TabsTrigger>
        <TabsTrigger value="jobs">Jobs</TabsTrigger>
      </TabsList>
      <TabsContent value="new" forceMount className="flex">
        <Input aria-label="Name" />
      </TabsContent>
      <TabsContent value="jobs">None yet</TabsContent>
    </Tabs>,
  );
  await page.getByRole('textbox').fill('Weekly');
  await tab('Jobs').click();
  // The field is still mounted, but its panel is hidden in spite of the class `flex`, so a search
  // by role does not find it.
  await expect.element(page.getByRole('textbox')).not.toBeInTheDocument();
  await tab('New').click();
  await expect.element(page.getByRole('textbox')).toHaveValue('Weekly');
});

test("a caller's classes win, and a tooltip leaves a tab its look", async () => {
  await render(
    <Tabs defaultValue="acl">
      <TabsList className="grid grid-cols-2">
        <Tooltip>
          <TooltipTrigger asChild>
            <TabsTrigger value="acl">ACL</TabsTrigger>
          </TooltipTrigger>
          <TooltipContent>Who may do what</TooltipContent>
        </Tooltip>
        <TabsTrigger value="policy">Bucket policy</TabsTrigger>
      </TabsList>
      <TabsContent value="acl" className="mt-0 p-2">
        Grants
      </TabsContent>
    </Tabs>,
  );
  // For each tab its width, which the two grid columns must make equal, and its shadow, which only
  // the selected one has.
  const [acl, policy] = page
    .getByRole('tab')
    .elements()
    .map((one) => [one.clientWidth, getComputedStyle(one).boxShadow]);
  expect(acl![0]).toBe(policy![0]);
  // The tooltip puts its own `data-state` on the first tab, which must look selected all the same.
  expect(acl![1]).not.toBe(policy![1]);
  const { marginTop, padding } = getComputedStyle(panel.element());
  // `mt-0` has to replace the panel's own margin, and `p-2` comes to 8 pixels.
  expect({ marginTop, padding }).toEqual({ marginTop: '0px', padding: '8px' });
});
