import type { AccessLevel } from '@corvane/bridge/lambda/deployParams.ts';

/** What a handler and the templates for it are made of. */
export interface LambdaCodeConfig {
  functionName: string;
  bucketName: string;
  /** "us-east-1" unless given. */
  region?: string | undefined;
  /** The first decides which handler it is. */
  eventTypes?: readonly string[] | undefined;
  /** In MB; 256 unless given. */
  memorySize?: number | undefined;
  /** In seconds; 30 unless given. */
  timeout?: number | undefined;
  /** On unless it is false. */
  enablePowertools?: boolean | undefined;
  /** On unless it is false. */
  enableXray?: boolean | undefined;
  description?: string | undefined;
  /** Follows from the code unless given. */
  accessLevel?: AccessLevel | undefined;
  extraActions?: readonly string[] | undefined;
  /** What the user has made of the handler. */
  code?: string | undefined;
  environmentVariables?: Readonly<Record<string, string>> | undefined;
  /** The user's own packages, as `parseNodeDependencies` or `parsePythonRequirements` reads them. */
  ownPackages?: string | undefined;
  prefix?: string | undefined;
  suffix?: string | undefined;
  /** A role that the user has chosen. */
  existingRoleArn?: string | undefined;
}
