/*
 * Renders the gated tabs, sections and dialog in a browser and follows them from the time before
 * the provider is known to the time after. Each test connects to an endpoint whose analysis stays
 * pending, checks the screen, then lets the answer arrive and checks again. The profile covers the
 * four statuses, so the expected texts are the reasons that the gate builds from it.
 */
import type { CompatibleProfile } from '@corvane/bridge/connections/compatibleEndpoints.ts';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow } from '../../testing/index.ts';
import { Tabs, TabsContent, TabsList } from '../../ui/index.ts';
import { credentialsStore } from '../stores/credentialsStore.ts';
import { CapabilityTabTrigger } from './CapabilityTabTrigger.tsx';
import type { CapabilityName } from './capabilityGate.ts';
import { ProviderCapabilityGate } from './ProviderCapabilityGate.tsx';
import { ProviderGated } from './ProviderGated.tsx';

const profile = {
  label: 'Garage',
  capabilities: {
    acl: { status: 'unsupported', note: 'Keys have rights of their own.' },
    bucketPolicy: { status: 'partial', note: 'No conditions.' },
    cors: { status: 'unknown' },
    tagging: { status: 'supported', note: 'Up to 10 tags.' },
  },
} as Partial<CompatibleProfile> as CompatibleProfile;
/**
 * 'acl' has a note, which follows the general sentence; the note of a partial feature comes after
 * a colon instead.
 */
const blocked = 'Not supported by Garage. Keys have rights of their own.';
const partial = 'Partially supported by Garage: No conditions.';
const untested = 'Untested with Garage: the provider does not document this feature, so requests may fail.';

/** The provider is known once the answer has come. */
function connectToGarage() {
  // The analysis stays pending until the returned function is called, so a test decides when the
  // provider becomes known.
  const analysis = Promise.withResolvers<{ success: true; profile: CompatibleProfile }>();
  answerApi({ compatibleEndpointAnalyze: () => analysis.promise as never });
  credentialsStore.setState({ endpointUrl: 'https://garage.example.com' });
  return () => analysis.resolve({ success: true, profile });
}

/**
 * 'Index' has no capability and so nothing to be gated by. It comes first because the second test
 * drops it with slice(1).
 */
const capabilities: [value: string, capability?: CapabilityName][] = [
  ['Index'],
  ['ACL', 'acl'],
  ['Policy', 'bucketPolicy'],
  ['CORS', 'cors'],
  ['Tags', 'tagging'],
];

test('tabs tell what the provider lacks, as soon as it is known', async () => {
  const answer = connectToGarage();
  await render(
    inWindow(
      <Tabs defaultValue="Index">
        <TabsList>
          {capabilities.map(([value, capability]) => (
            <CapabilityTabTrigger key={value} value={value} capability={capability}>
              {value}
            </CapabilityTabTrigger>
          ))}
        </TabsList>
        {capabilities.map(([value]) => (
          <TabsContent key={value} value={value}>
            Settings of {value}
          </TabsContent>
        ))}
      </Tabs>,
    ),
  );
  // The match is exact, so a tab is found by its plain name only while no reason has been added to
  // it.
  const tab = (name: string) => page.getByRole('tab', { name, exact: true });
  // Nothing is known yet, so even the tab that will be blocked is enabled.
  for (const [value] of capabilities) await expect.element(tab(value)).toBeEnabled();
  answer();
  await expect.element(tab(`Policy (${partial})`)).toHaveAttribute('title', partial);
  await expect.element(tab(`CORS (${untested})`)).toHaveAttribute('title', untested);
  // 'tagging' is supported with a note, yet the note is not put on the tab.
  await expect.element(tab('Tags')).not.toHaveAttribute('title');
  await expectAccessible();

  // The name of a blocked tab has its reason after a colon, where the tabs that still work have
  // theirs in brackets.
  const acl = tab(`ACL: ${blocked}`);
  // 'force' skips the wait for the tab to be enabled, which would otherwise hold up the click.
  // Neither the click nor Enter may leave the Index panel.
  await acl.click({ force: true });
  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('tabpanel')).toHaveTextContent('Settings of Index');
  // Going away with the keyboard and coming back shows that the blocked tab can still take the
  // focus, which brings up the tooltip with the reason.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}{Tab}');
  await expect.element(acl).toHaveFocus();
  await expect.element(page.getByRole('tooltip')).toHaveTextContent(blocked);
  // An untested feature carries a warning but still opens.
  await tab(`CORS (${untested})`).click();
  await expect.element(page.getByRole('tabpanel')).toHaveTextContent('Settings of CORS');
});

test('a section and a dialog give way to the reason why there is nothing to show', async () => {
  const answer = connectToGarage();
  const Rights = ProviderGated(() => <p>Rights of photos</p>, {
    capability: 'acl',
    feature: 'Object rights',
  });
  // The arrow function above is passed without a name, so the fallback 'Modal' is used.
  expect(Rights.displayName).toBe('ProviderGated(Modal)');
  const close = vi.fn();
  await render(
    inWindow(
      <>
        {capabilities.slice(1).map(([value, capability]) => (
          <section key={value} aria-label={value}>
            <ProviderCapabilityGate capability={capability!} feature={value}>
              Settings of {value}
            </ProviderCapabilityGate>
          </section>
        ))}
        <Rights isOpen onOpenChange={close} />
      </>,
    ),
  );
  // The dialog already shows its own content here, because the gate blocks nothing until the
  // provider is known.
  await expect.element(page.getByText('Rights of photos')).toBeVisible();
  // A section would ask at once for what the provider may lack.
  expect(page.getByText('Settings of').elements()).toEqual([]);
  answer();
  const dialog = page.getByRole('dialog', { name: 'Object rights' });
  // There is no space before the reason, since the text of the title and that of the body are
  // joined as they stand.
  const instead = `is unavailable for this connection${blocked} Corvane hides this feature instead of sending requests the provider would reject.`;
  await expect.element(dialog.getByRole('status')).toHaveTextContent(`Object rights ${instead}`);
  // This reads the page once without waiting. It can do so because the dialog's notice, awaited
  // just before, shows that the answer has arrived.
  const sections = [...document.querySelectorAll('section')].map(({ textContent }) => textContent);
  expect(sections).toEqual([
    `ACL ${instead}Sign in to AWS`,
    `${partial}Settings of Policy`,
    `${untested}Settings of CORS`,
    'Settings of Tags',
  ]);
  await expectAccessible();
  // The locator gives no name, so it relies on the dialog having a single button.
  await dialog.getByRole('button').click();
  expect(close).toHaveBeenCalledExactlyOnceWith(false);
});
