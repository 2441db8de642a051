/*
 * Puts together the source of a TypeScript handler from text pieces: imports, then logging, then
 * an S3 client where the category calls for one, then the program for that category. The
 * Powertools switch has to reach each piece alike, because the program relies on the names that
 * the earlier pieces declare.
 */
import type { S3EventCategoryId } from '@corvane/bridge/lambda/s3Events.ts';
import { quoteLiteral } from '../../text/quoteLiteral.ts';
import { type HandlerTemplateOptions, programFor } from './programs.ts';

/** Those of which the handler asks S3 something, or may well do so once the user has added to it. */
const withClient: readonly S3EventCategoryId[] = [
  'ObjectCreated',
  'ObjectRemoved',
  'ObjectRestore',
  'Tagging',
];

/** A handler in TypeScript. */
export function nodeHandler(category: S3EventCategoryId, options: HandlerTemplateOptions): string {
  const { enablePowertools = true } = options;
  // The order counts in the generated file: the client may be wrapped by the tracer, a const that
  // must be set up before it is used. The bucket name is put in through a function, since in a
  // plain replacement string a "$&" would be taken as a pattern. The placeholder's own quotes are
  // replaced too, as the literal brings its own.
  const parts = [
    importsFor(category, enablePowertools),
    enablePowertools ? powertoolsSetupSnippet(options.functionName) : jsonLogSnippet,
    ...(withClient.includes(category) ? [s3ClientSnippet(options)] : []),
    programFor(category, options, 'node').replace("'<bucketName>'", () => quote(options.bucketName)),
  ];
  return parts.join('\n');
}

const quote = (text: string) => quoteLiteral(text, 'typescript');

function importsFor(category: S3EventCategoryId, enablePowertools: boolean): string {
  const commands = category === 'Tagging' ? 'GetObjectTaggingCommand' : 'GetObjectCommand, HeadObjectCommand';
  const powertools = enablePowertools
    ? `import { Logger } from '@aws-lambda-powertools/logger';
import { MetricUnit, Metrics } from '@aws-lambda-powertools/metrics';
import { Tracer } from '@aws-lambda-powertools/tracer';
`
    : '';
  return `${powertools}import { ${commands}, S3Client } from '@aws-sdk/client-s3';
import type { Context, S3Event, S3EventRecord } from 'aws-lambda';
`;
}

const powertoolsSetupSnippet = (
  functionName: string,
) => `// What the function logs, traces and counts goes by its name.
const serviceName = ${quote(functionName)};
const logger = new Logger({ serviceName });
const tracer = new Tracer({ serviceName });
const metrics = new Metrics({ namespace: 'S3Events', serviceName });
`;

const jsonLogSnippet = `// Writes an entry of the log as one line of JSON.
const log = (level: 'info' | 'error', message: string, data: Record<string, unknown> = {}): void => {
  console.log(JSON.stringify({ level, message, timestamp: new Date().toISOString(), ...data }));
};
`;

function s3ClientSnippet({
  region = 'us-east-1',
  enablePowertools = true,
  enableXray = true,
}: HandlerTemplateOptions): string {
  const client = `new S3Client({ region: ${quote(region)} })`;
  // The tracer is declared only in the Powertools set-up, so X-Ray alone is not enough and gives
  // the plain client.
  return enablePowertools && enableXray
    ? `// Each request to S3 shows up in the traces.
const s3Client = tracer.captureAWSv3Client(${client});
`
    : `// One client serves all events.
const s3Client = ${client};
`;
}
