/*
 * Puts the agents' side together and connects it to the window. A call comes in at the door, goes
 * to the gateway and, if it changes something, waits in the approvals until the window answers.
 * `follow` brings the door in line with the settings, at the start and after each save. Whatever
 * ends the ground on which a change was asked for, such as a new token or another user, refuses
 * all that waits.
 */
import { type AgentSettings, type AgentStatus, agentRequests } from '@corvane/bridge/agents/requests.ts';
import type { RequestRegistry, Shell, ShellWindow } from '@corvane/shell';
import type { BackgroundWork } from '../connections/index.ts';
import { StoreFile } from '../disk/storeFile.ts';
import { messageOf } from '../errors/messageOf.ts';
import { answer, answerCoded, refuse } from '../requests/answer.ts';
import { registerHandlers } from '../requests/bridge.ts';
import { logged } from '../requests/loggedHandlers.ts';
import { readSettings } from './agentAccess.ts';
import { AgentDoor } from './agentDoor.ts';
import { Approvals } from './approvals.ts';
import { Gateway, type GatewayServices } from './gateway.ts';
import { launcherCommand } from './launcherCommand.ts';

/**
 * Leaves out what `registerAgents` makes itself, so that a caller need not pass it.
 */
interface Options extends Omit<GatewayServices, 'approvals' | 'getSettings' | 'getPage'> {
  shell: Pick<Shell, 'settings' | 'userDataFolder' | 'app'>;
  work: Pick<BackgroundWork, 'register'>;
  getMainWindow: () => ShellWindow | null;
}

interface Values extends Record<string, unknown> {
  access: AgentSettings;
}

/**
 * Holds until something has been saved: the door stays shut and no account is open.
 */
const nothing: AgentSettings = { enabled: false, accounts: [] };

/** Lets AI assistants of this computer in, if the user wants that, and answers the window's requests about them. */
export function registerAgents(requests: RequestRegistry, options: Options): void {
  const { shell, work, getMainWindow } = options;
  const file = new StoreFile<Values>(shell, 'mcp-agent-access', {});
  // Reads the store at each call, so what was saved last counts for the next tool call.
  const getSettings = () => file.store.get('access') ?? nothing;
  // Asks for the window each time, since it may have been closed or replaced.
  const getPage = () => {
    const window = getMainWindow();
    return window?.page;
  };
  const approvals = new Approvals(getPage);
  const gateway = new Gateway({ ...options, approvals, getSettings, getPage });
  const door = new AgentDoor(shell.userDataFolder, (call, signal) => gateway.answer(call, signal));
  // Why the door did not open although it should have. It is not saved, and each `follow` begins
  // by clearing it.
  let problem: string | undefined;

  const follow = async ({ enabled }: AgentSettings) => {
    problem = undefined;
    if (!enabled) {
      approvals.refuseAll();
      door.close();
      return;
    }
    // A failure is kept for the status and not thrown, so `mcpConfigure` still succeeds with its
    // settings saved.
    try {
      await door.open();
    } catch (error) {
      problem = messageOf(error);
      console.error('[Agents] The gateway could not be opened:', error);
    }
  };
  const status = (): AgentStatus => ({
    ...getSettings(),
    problem,
    command: launcherCommand(shell.userDataFolder),
  });

  work.register({
    name: 'AI assistants',
    // Refuses what waits but leaves the door open, unlike `suspend`.
    stop: () => approvals.refuseAll(),
    suspend() {
      approvals.refuseAll();
      door.close();
    },
    // Whoever signs in next has not seen what waits.
    onIdentityChanged: () => approvals.refuseAll(),
  });

  registerHandlers(
    requests,
    agentRequests,
  )(
    logged<typeof agentRequests>({
      mcpGetStatus: () => answerCoded('The settings could not be read.', status),
      mcpConfigure: (given) =>
        answerCoded('The settings could not be saved.', async () => {
          // Comes before the store is touched: if it throws, the settings of before stay in force.
          const settings = readSettings(given);
          file.store.set('access', settings);
          await follow(settings);
          return status();
        }),
      mcpRotateToken: () =>
        answer('There is no new token.', () => {
          // What waits was asked for under the old token.
          approvals.refuseAll();
          if (door.isOpen) door.renewToken();
          return {};
        }),
      mcpListPendingApprovals: () => ({ success: true, approvals: approvals.list() }),
      // Only a plain `true` is a yes; any other value counts as a no.
      mcpRespondApproval: ({ id, approved }) =>
        approvals.respond(id, approved === true)
          ? { success: true }
          : refuse('The assistant does not wait any more.'),
      mcpGetActivity: () => ({ success: true, activity: gateway.activity }),
      mcpClearActivity() {
        gateway.activity = [];
        return { success: true };
      },
    }),
  );

  try {
    // Not awaited, so registering does not wait for the door. `follow` catches a failed opening
    // itself, and the `catch` here is for settings that cannot be read.
    void follow(getSettings());
  } catch (error) {
    problem = messageOf(error);
  }
}
