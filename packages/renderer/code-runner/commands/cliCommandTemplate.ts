/** What a command is about, by the name of its field. A field that is empty counts as missing. */
export type CliParameters = Partial<Record<CliParameter, string>>;

export type CliParameter =
  | 'accountId'
  | 'acl'
  | 'bucketName'
  | 'deleteFlag'
  | 'destBucket'
  | 'destKey'
  | 'direction'
  | 'endTime'
  | 'exclude'
  | 'expires'
  | 'expiresIn'
  | 'force'
  | 'jobId'
  | 'key'
  | 'keys'
  | 'localDir'
  | 'localFile'
  | 'localPath'
  | 'manifestKey'
  | 'prefix'
  | 'reason'
  | 'region'
  | 's3Key'
  | 'sourceBucket'
  | 'sourceKey'
  | 'startTime'
  | 'status';

/** A kind of command that the user can have written. */
export interface CliCommandTemplate {
  /** Its id. */
  operation: string;
  label: string;
  description: string;
  category: 'bucket' | 'object' | 'advanced';
  /**
   * Writes one or more commands, one a line. All of `requiredParams` must be given. Throws where no command would do what
   * the parameters say.
   */
  template: (parameters: CliParameters) => string;
  requiredParams: readonly CliParameter[];
  optionalParams?: readonly CliParameter[];
}
