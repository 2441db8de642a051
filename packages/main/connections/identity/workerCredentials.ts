import type { EndpointConfig } from '@corvane/bridge/connections/compatibleEndpoints.ts';
import type { AuthMode } from '@corvane/bridge/connections/signIn.ts';
import type { NetworkOptions } from '../network/networkOptions.ts';
import type { CliSessionIdentity } from '../session/signInServices.ts';
import type { SigningKeys } from './signingCredentials.ts';

/** All that a worker with clients of its own needs to act for the session. It is plain data. */
export interface WorkerCredentials {
  /** Null when signed out, and under an AWS CLI login: the worker then asks the CLI, and no secret travels. */
  credentials: SigningKeys | null;
  authMode: AuthMode | null;
  /** With an AWS CLI login only, like `cliIdentity`. */
  cliPaths?: { awsCliPath: string; configPath: string; credentialsPath: string };
  /** Whose keys the AWS CLI may hand out; the empty profile name is the default login. */
  cliIdentity?: CliSessionIdentity & { profileName: string };
  /** AWS when absent. */
  endpointConfig?: EndpointConfig;
  networkOptions?: NetworkOptions;
  /** The fingerprint of the identity that these credentials belong to. */
  editIdentity: string | null;
}
