import { type Cause, findCause, type KnownCauses } from './cause.ts';

/** How the user changes what was refused. */
export interface Remedy {
  /** Begins a sentence that ends with the right keys, such as "Sign in again with". */
  giveKeys: string;
  /** A whole sentence: how to get a new session. */
  renew: string;
}

/** The words of a server that refuses a request for its time. */
export const aboutClock =
  /TimeTooSkewed|RequestInTheFuture|current time is too large|Signature expired|Signature not yet current/;

const causes: KnownCauses<Remedy> = [
  [
    aboutClock,
    () => ({
      summary: 'The clock of this computer differs too much from that of the server.',
      fix: 'Let the system set the date and time of this computer by itself.',
    }),
  ],
  [
    /region (?:'([^']*)' )?is wrong; expecting '([^']*)'/,
    (_, [, given, expected]) => ({
      summary: `The server expects the Region “${expected}”${given ? `, not “${given}”` : ''}.`,
      fix: `Connect again with the Region “${expected}”.`,
    }),
  ],
  [
    /AuthorizationHeaderMalformed|unexpected scope/i,
    () => ({
      summary: 'The server expects another Region.',
      fix: 'Connect again with the Region that stands in the settings of the server.',
    }),
  ],
  [
    /MultiFactorAuthentication|MFA (one time )?(pass ?)?code/i,
    () => ({
      summary: 'AWS does not accept the MFA code.',
      fix: 'Wait until the device shows the next code, and enter that: each works once.',
    }),
  ],
  [
    /not authorized to perform: sts:AssumeRole\w*(?: on resource: \S*?:role\/([\w+=,.@/-]+))?/,
    (_, [, role]) => ({
      summary: `You may not take the role${role ? ` “${role}”` : ''}.`,
      fix: 'Ask whoever manages the role to add you to its trust policy, and to allow you sts:AssumeRole.',
    }),
  ],
  [
    /InvalidAccessKeyId|InvalidClientTokenId|UnrecognizedClient|Access Key Id you provided does not exist|security token included in the request is invalid|No such key: /i,
    ({ giveKeys }) => ({
      summary: 'This access key is unknown: it was mistyped, deactivated or deleted.',
      fix: `${giveKeys} an access key that is active.`,
    }),
  ],
  [
    /SignatureDoesNotMatch|InvalidSignature|signature we calculated does not match|Invalid signature/i,
    ({ giveKeys }) => ({
      summary: 'The secret access key does not belong to the access key ID.',
      fix: `${giveKeys} the secret that was issued with this ID. If it is lost, create a new access key.`,
    }),
  ],
  [
    /InvalidToken|token is malformed/,
    ({ giveKeys }) => ({
      summary: 'The session token does not belong to the access key.',
      fix: `${giveKeys} all three parts of the temporary keys, as they were issued together.`,
    }),
  ],
  [
    // One notice of the program leaves open whether they have.
    /ExpiredToken|CredentialsExpired|SSO_SESSION_EXPIRED|UnauthorizedException|No valid SSO session|(?<!invalid or )\bexpired\b/i,
    ({ renew }) => ({ summary: 'The session has ended.', fix: renew }),
  ],
  [
    /not answer as S3 storage/,
    () => ({
      summary: 'This is not the address of an S3 API.',
      fix: 'Connect with the endpoint of the S3 API. The web console of a server often has another port.',
    }),
  ],
];

/** Why credentials are refused, by the words of the refusal. */
export function findCredentialCause(words: string, remedy: Remedy): Cause | undefined {
  return findCause(causes, words, remedy);
}
