import { homedir } from 'node:os';
import { isMutatingAwsCliCommand } from './isMutatingAwsCliCommand.ts';
import { tokenizeAwsCliScript } from './tokenizeAwsCliScript.ts';

/** A command that can be started as a process of its own, without a shell. */
export interface ParsedAwsCliCommand {
  /** All that follows the word "aws", as typed but for the home folder. */
  args: string[];
  /** In lower case. */
  service: string;
  /** As typed. */
  operation: string;
  /** Its own Region, in place of the session's. */
  region?: string;
  /** Whether it can create, modify or delete anything at AWS. */
  mutating: boolean;
}

const MAX_SCRIPT_BYTES = 1_048_576;
const ALLOWED_AWS_SERVICES = ['s3', 's3api', 's3control', 'cloudwatch', 'lambda', 'sts'];

/** They would send a command elsewhere, as somebody else, with other input than the review shows, or unprotected. */
const BLOCKED_GLOBAL_FLAGS = [
  '--endpoint',
  '--endpoint-url',
  '--ca-bundle',
  '--cli-input-json',
  '--cli-input-yaml',
  '--profile',
  '--no-verify-ssl',
];

/** Options whose values the review names. */
const REVIEWED_VALUES = [
  '--region',
  '--bucket',
  '--key',
  '--function-name',
  '--distribution-id',
  '--name',
  '--id',
];

/** The review goes by these. The AWS CLI also takes their first letters, which would pass it by. */
const REVIEWED_OPTIONS = [...REVIEWED_VALUES, '--delete', '--force'];

/** Reads a script of AWS CLI commands, one a line. Throws a sentence for the user at the first that may not run. */
export function parseAwsCliScript(
  script: unknown,
  platform = process.platform,
  home = homedir(),
): ParsedAwsCliCommand[] {
  const nothing = 'Enter an AWS CLI command to run.';
  if (typeof script !== 'string' || !script.trim()) invalid(nothing);
  if (Buffer.byteLength(script) > MAX_SCRIPT_BYTES)
    invalid(`The AWS CLI command exceeds the ${MAX_SCRIPT_BYTES}-byte limit.`);
  if (script.includes('\0')) invalid('The AWS CLI command contains an invalid NUL character.');
  const commands = tokenizeAwsCliScript(script, platform === 'win32', home);
  if (!commands.length) invalid(nothing);
  return commands.map((tokens, index) => parseCommand(tokens, `Command ${index + 1}`));
}

function parseCommand([program, ...args]: string[], command: string): ParsedAwsCliCommand {
  if (program !== 'aws') invalid(`${command} must begin with "aws".`);
  const service = args[0]?.toLowerCase() ?? '';
  if (!ALLOWED_AWS_SERVICES.includes(service))
    invalid(`${command} must use one of these AWS services: ${ALLOWED_AWS_SERVICES.join(', ')}.`);
  const operation = args[1] ?? '';
  // It is shown in the review, where a line break in it could forge a line.
  if (!/^[a-z\d][a-z\d-]*$/i.test(operation)) invalid(`${command} is missing an AWS CLI operation.`);
  args.forEach((token, index) => {
    refuseOption(token, command);
    // The AWS CLI takes its global options out first, so that the value would be a later word.
    if (REVIEWED_VALUES.includes(token.toLowerCase()) && args[index + 1]?.startsWith('--'))
      invalid(`${command} has an invalid ${token.toLowerCase()} value.`);
  });
  const region = readRegion(args, command);
  const mutating = isMutatingAwsCliCommand(service, operation, args);
  return { args, service, operation, ...(region && { region }), mutating };
}

function refuseOption(token: string, command: string): void {
  const name = token.toLowerCase().split('=', 1)[0]!;
  if (!/^--./.test(name)) return;
  const blocked =
    BLOCKED_GLOBAL_FLAGS.find((flag) => flag === name) ??
    BLOCKED_GLOBAL_FLAGS.find((flag) => flag.startsWith(name));
  if (blocked)
    invalid(
      `The flag "${blocked}" is not allowed because credentials and endpoints are controlled by the signed-in session.`,
    );
  const shortened = REVIEWED_OPTIONS.find((option) => option.startsWith(name));
  if (shortened && !REVIEWED_OPTIONS.includes(name))
    invalid(`${command} must write the option "${shortened}" in full.`);
}

/** The last one counts, as for the AWS CLI. */
function readRegion(args: string[], command: string): string | undefined {
  let region: string | undefined;
  args.forEach((token, index) => {
    const [name, ...value] = token.split('=');
    if (name!.toLowerCase() !== '--region') return;
    region = value.length ? value.join('=') : args[index + 1];
    if (!region || !/^[a-z\d][a-z\d-]*$/i.test(region)) invalid(`${command} has an invalid --region value.`);
  });
  return region;
}

function invalid(message: string): never {
  throw new Error(message);
}
