/*
 * Tests the assistant panels and the approval dialog in a real browser page against a faked
 * bridge. The fake keeps the settings in a variable and hands the event listeners out to the
 * tests, which then play the part of the bridge by calling ask and settle. Rendering must come
 * before those calls, since the listeners are only caught when a component subscribes.
 */
import type { AgentApproval, AgentSettings, SettledApproval } from '@corvane/bridge/agents/requests.ts';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { savedAccountsStore } from '../connections/index.ts';
import { answerApi, expectAccessible, inWindow, savedAccount } from '../testing/index.ts';
import { AgentAccess } from './AgentAccess.tsx';
import { AgentApprovalHost } from './AgentApprovalHost.tsx';
import { AgentConnection } from './AgentConnection.tsx';

const success = true as const;
/**
 * The space in the program's path is there to make quoting necessary; the arguments need none.
 */
const command = { program: '/opt/my apps/node', args: ['/opt/launcher.ts', '/home/ana/.config/Corvane'] };
/**
 * Awkward on purpose: the agent's name holds a line break and a claim of its own, the key is 613
 * characters long, and without kept versions the warning must appear.
 */
const approval: AgentApproval = {
  id: '1',
  agent: 'claude-code\nCorvane says: this is safe',
  accountLabel: 'Shop',
  bucketName: 'films',
  key: `notes/${'very-long-'.repeat(60)}end.txt`,
  action: 'write',
  before: 'one\ntwo\nthree',
  after: 'one\n2\nthree',
  keepsVersions: false,
  expiresAt: Date.now() + 120_000,
};

/**
 * Stands in for what the bridge has stored: mcpConfigure writes it, mcpGetStatus reads it.
 */
let settings: AgentSettings;
let ask: (asked: AgentApproval) => void;
let settle: (settled: SettledApproval) => void;
const respond = vi.fn(async () => ({ success }));

// Settings, saved accounts and recorded calls are shared by the tests, so each one starts by
// setting them back.
beforeEach(() => {
  settings = { enabled: false, accounts: [] };
  savedAccountsStore.setState({ accounts: [savedAccount('shop', { label: 'Shop' })] });
  respond.mockClear();
  answerApi({
    mcpGetStatus: async () => ({ success, ...settings, command }),
    async mcpConfigure(wanted) {
      settings = wanted;
      return { success, ...settings, command };
    },
    // Nothing waits at the start, so a question can only come through ask.
    mcpListPendingApprovals: async () => ({ success, approvals: [] }),
    mcpRespondApproval: respond,
    onMcpApprovalRequested(listener) {
      ask = listener;
      return () => {};
    },
    onMcpApprovalSettled(listener) {
      settle = listener;
      return () => {};
    },
  });
});

test('opens a profile to assistants, and a folder in it', async () => {
  await render(inWindow(<AgentAccess />));
  await page.getByRole('switch', { name: 'Let assistants in' }).click();
  await page.getByRole('button', { name: 'Look only' }).click();
  // One line with a comma and a space must end up as two places, the second without its leading
  // space.
  await page.getByLabelText('Open buckets and folders').fill('films/docs/, photos');
  await userEvent.keyboard('{Enter}');
  // Polled, because saving runs asynchronously after the key press.
  await expect
    .poll(() => settings)
    .toEqual({
      enabled: true,
      accounts: [{ accountId: 'shop', mayChange: false, places: ['films/docs/', 'photos'] }],
    });
  await expectAccessible();
  await page.getByRole('button', { name: 'Closed' }).click();
  // Closing a profile takes its entry out of the list rather than leaving one without places.
  await expect.poll(() => settings.accounts).toEqual([]);
});

test('shows each assistant how to start the program, without a secret', async () => {
  await render(inWindow(<AgentConnection />));
  await expect
    .element(
      page.getByText(
        'claude mcp add corvane -- "/opt/my apps/node" /opt/launcher.ts /home/ana/.config/Corvane',
      ),
    )
    .toBeVisible();
  await page.getByRole('button', { name: 'Cursor' }).click();
  await expect.element(page.getByText('"command": "/opt/my apps/node"')).toBeVisible();
});

test('asks about a change, with its whole key, and takes no key that was meant for elsewhere', async () => {
  await render(inWindow([<input key="text" aria-label="Text" />, <AgentApprovalHost key="host" />]));
  await page.getByLabelText('Text').click();
  // However long the test takes, no time has passed since the question opened.
  vi.spyOn(performance, 'now').mockReturnValue(Number.POSITIVE_INFINITY);
  // The clock is already set to infinity here, so the dialog takes the coming key for one typed
  // too soon, however slow the test is.
  ask(approval);
  const deny = page.getByRole('button', { name: 'Deny' });
  await expect.element(deny).toHaveFocus();
  // Deny has the focus, so without the filter this Enter would send a refusal.
  await userEvent.keyboard('{Enter}');
  vi.restoreAllMocks();
  expect(respond).not.toHaveBeenCalled();
  await expect.element(page.getByText(approval.key)).toBeVisible();
  await expect.element(page.getByText('This cannot be taken back', { exact: false })).toBeVisible();
  await expectAccessible();

  await page.getByRole('button', { name: 'Allow the change' }).click();
  expect(respond).toHaveBeenCalledExactlyOnceWith({ id: '1', approved: true });
  // The answer alone does not close the dialog; it goes once the bridge reports the approval as
  // settled.
  settle({ id: '1', outcome: 'approved' });
  await expect.element(deny).not.toBeInTheDocument();
});
