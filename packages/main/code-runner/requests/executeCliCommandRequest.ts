/*
 * Carries a script of AWS CLI commands from the request to the reply. It is parsed, checked
 * against the active profile if it changes something, put before the user and then run.
 * `approveRun` gives a function that answers with keys, `prepareCommands` wraps it into one that
 * runs a single command, and `runAwsCliScript` calls that command by command. The profile is
 * checked before the review, and the AWS CLI is looked up only after approval. What throws on the
 * way becomes a reply through `refusalOf`.
 */
import type { CliCommandRequest, CliCommandResult } from '@corvane/bridge/code-runner/requests.ts';
import type { AuditEntry } from '@corvane/bridge/workbench/audit.ts';
import { isAwsRegionName, type NetworkSettings } from '../../connections/index.ts';
import { activeProfile, type Workbench } from '../../workbench/index.ts';
import { type ParsedAwsCliCommand, parseAwsCliScript } from '../aws-cli-script/parseAwsCliScript.ts';
import type { AwsCli } from '../awsCli.ts';
import { describeScript } from '../review/describeSource.ts';
import { RunFolder } from '../runFolder.ts';
import { awsCliEnvironment, type CliEnvironment, type ConfigPaths } from './awsCliEnvironment.ts';
import { withLinkNote } from './linkNote.ts';
import { networkVariables } from './networkVariables.ts';
import { approveRun, type ReviewServices, type RunIdentity, refusalOf } from './reviewedRun.ts';
import { runAwsCliCommand } from './runAwsCliCommand.ts';
import { nameOf, type RunCommand, runAwsCliScript, type ScriptEnding } from './runAwsCliScript.ts';
import type { RunHandle } from './runsUnderWay.ts';

export interface CliServices extends ReviewServices {
  /**
   * The intersection keeps what the review needs of the network and adds the snapshot from which
   * `networkVariables` is fed.
   */
  network: ReviewServices['network'] & Pick<NetworkSettings, 'networkOptionsSnapshot'>;
  cliLogins: ReviewServices['cliLogins'] & { getIsolatedAwsPaths(): ConfigPaths };
  cliEnvironment: CliEnvironment;
  awsCli: Pick<AwsCli, 'resolveAwsCli'>;
  workbench: Workbench;
}

const operation = 'executeCLICommand';
/** So long the keys of a command last at least, in milliseconds: as long as it may take. */
const keyLifetime = 75_000;

/** Runs AWS CLI commands once the user has approved them. Never rejects. */
export async function answerCliCommandRequest(
  services: CliServices,
  { command: script, region: otherwise }: Partial<CliCommandRequest>,
  handle: RunHandle,
): Promise<CliCommandResult> {
  console.log('[IPC executeCLICommand] Executing CLI command');
  const { session, workbench } = services;
  if (!session.currentCredentials) {
    return { success: false, error: 'Not logged in. Please log in with AWS credentials first.' };
  }
  // The session's own region wins. The one in the request counts only if the session has none and
  // it is a valid region name.
  const region = session.currentCredentials.region || (isAwsRegionName(otherwise) ? otherwise : 'us-east-1');
  try {
    const commands = parseAwsCliScript(script);
    const mutating = commands.filter((command) => command.mutating);
    const changes = mutating.map(nameOf).join(', ');
    const profile = activeProfile(workbench);
    // Scripts that only read skip this check. For the others it comes before the review, so that
    // the user is not asked about something the profile forbids.
    if (mutating.length) {
      const check = workbench.profiles.check(profile, operation, changes);
      if (!check.allowed) return { success: false, ...check };
    }
    const identify = await approveRun(services, handle, {
      description: describeScript(script as string, commands, region),
      region,
      canceled: 'AWS CLI command canceled by the user',
    });
    const { path: program } = await services.awsCli.resolveAwsCli();
    // The folder lives until the `try` block is left, by a return or an error. The commands use it
    // as their home, so the script must be awaited within the block.
    await using home = await RunFolder.create('corvane-aws-cli-');
    const runOne = await prepareCommands(services, { program, home: home.path, identify, handle });
    const ending = await runAwsCliScript(commands, runOne);
    // One entry stands for the whole script. A script that was refused or canceled has left this
    // block before and adds none.
    if (mutating.length) workbench.audit.append({ profile, operation, ...recordOf(ending, mutating) });
    return ending.reply;
  } catch (error) {
    return refusalOf(error, 'Unable to start AWS CLI.');
  }
}

interface Preparation {
  /** The path of the AWS CLI. */
  program: string;
  home: string;
  identify: RunIdentity;
  handle: RunHandle;
}

/** Answers what runs one of the approved commands, and never rejects. */
async function prepareCommands(
  { session, network, cliLogins, cliEnvironment }: CliServices,
  { program, home, identify, handle: { signal } }: Preparation,
): Promise<RunCommand> {
  const login = session.activeAuthMode === 'cli' ? cliLogins.getIsolatedAwsPaths() : undefined;
  // Read once for the whole script: each of its commands gets the same proxy settings and the same
  // certificate file in `home`.
  const variables = await networkVariables(network.networkOptionsSnapshot(), process.env, home);
  return async ({ args }, outputLimit) => {
    try {
      // Asked again before each command, since the keys may run out while earlier ones run. The
      // 75,000 ms cover the time limit of 60,000 and the 15,000 that a command has to stop softly.
      const { credentials, expiresAt } = await identify(keyLifetime);
      const surroundings = { credentials, login, network: variables, home };
      const env = awsCliEnvironment(process.env, surroundings, cliEnvironment);
      const result = await runAwsCliCommand({ program, args, env, keys: credentials, outputLimit, signal });
      return { ...result, output: withLinkNote(result.output, expiresAt) };
    } catch (error) {
      return refusalOf(error, 'Unknown AWS CLI error');
    }
  };
}

function recordOf(
  { failed }: ScriptEnding,
  mutating: readonly ParsedAwsCliCommand[],
): Pick<AuditEntry, 'resource' | 'status' | 'detail'> {
  // This is the command at which the script stopped. Its error goes in without the number that the
  // reply puts before it.
  if (failed) return { resource: nameOf(failed.command), status: 'failed', detail: failed.error };
  const changes = mutating.length === 1 ? 'mutation' : 'mutations';
  return {
    resource: mutating.map(nameOf).join(', '),
    status: 'success',
    detail: `${mutating.length} reviewed AWS CLI ${changes} completed.`,
  };
}
