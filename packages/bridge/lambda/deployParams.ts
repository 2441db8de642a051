/** How a bucket's events reach a function: by a notification, by a rule of EventBridge, or by a queue of SQS. */
export type TriggerMode = 's3' | 'eventbridge' | 'sqs';

export type Architecture = 'x86_64' | 'arm64';

/** What a function may do to the objects of its bucket. */
export type AccessLevel = 'read' | 'read-write';

/** Names a package that the main process holds, so that its bytes need not cross. */
export interface PackageReference {
  id: string;
  sha256: string;
}

interface SqsSettings {
  /** 10 unless given. */
  batchSize?: number | undefined;
  maxBatchingWindowSeconds?: number | undefined;
  /** Deletes the messages that a queue has kept since a function last read it. */
  purgeLeftoverQueue?: boolean | undefined;
}

/** All that describes a function which runs on a bucket's events: its code, its role, its settings and its trigger. */
export interface DeployParams {
  functionName: string;
  region: string;
  /** Such as "nodejs24.x" or "python3.14". */
  runtime: string;
  handler?: string | undefined;
  code?: string | undefined;
  /** A whole package, brought to AWS as it is. */
  codeZipBase64?: string | undefined;
  redeployPackage?: PackageReference | undefined;
  /** A package.json, or a dependency on each line. */
  nodeDependencies?: string | undefined;
  pythonRequirements?: string | undefined;
  architecture?: Architecture | undefined;
  enablePowertools?: boolean | undefined;
  enableXray?: boolean | undefined;

  /** A role that the user has chosen. It is never changed. */
  existingRoleArn?: string | undefined;
  /** The name of a role of the function's own. */
  roleName?: string | undefined;
  /** Follows from the code unless given. */
  accessLevel?: AccessLevel | undefined;
  extraActions?: string[] | undefined;
  /** Where the function writes, as far as that is known. */
  outputPrefix?: string | undefined;
  acknowledgeRecursionRisk?: boolean | undefined;

  bucketName: string;
  /** Such as "s3:ObjectCreated:*". */
  events: string[];
  prefix?: string | undefined;
  suffix?: string | undefined;
  /** "s3" unless given. */
  triggerMode?: TriggerMode | undefined;
  sqs?: SqsSettings | undefined;

  /** In MB; 256 unless given. */
  memorySize?: number | undefined;
  /** In seconds; 30 unless given. */
  timeout?: number | undefined;
  description?: string | undefined;
  environment?: Record<string, string> | undefined;
  /** A function that is there keeps its own unless one is given. */
  ephemeralStorageMb?: number | undefined;
  reservedConcurrency?: number | null | undefined;
  /** A queue or a topic. */
  failureDestinationArn?: string | undefined;
  maxRetryAttempts?: number | undefined;
  maxEventAgeSeconds?: number | undefined;
  /** A function that is there stays in its VPC unless another is given, or null to leave it. */
  vpc?: { subnetIds: string[]; securityGroupIds: string[] } | null | undefined;
  extraLayers?: string[] | undefined;
  publishVersion?: boolean | undefined;
  aliasName?: string | undefined;
}
