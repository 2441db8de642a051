/** What stands in the way of a request, and so what helps. */
export type Obstacle =
  | 'permission'
  | 'publicAccess'
  | 'session'
  | 'clock'
  | 'region'
  | 'certificate'
  | 'unreachable'
  | 'bucket'
  | 'busy'
  | 'unknown';

/** By the codes of S3, of its client and of Node.js; the first that matches. */
const codes: [obstacle: Obstacle, pattern: RegExp][] = [
  ['permission', /^(AccessDenied|AllAccessDisabled|AccountProblem|Forbidden$|HTTP_403)/],
  ['clock', /^RequestTimeTooSkewed/],
  ['region', /^(PermanentRedirect|TemporaryRedirect|IllegalLocationConstraint|InvalidRegion|HTTP_301)/],
  [
    'session',
    /^(ExpiredToken|InvalidToken|TokenRefresh|InvalidAccessKeyId|InvalidClientTokenId|SignatureDoesNotMatch|AuthorizationHeaderMalformed|RequestExpired|CredentialsExpired|NotLoggedIn|NotSignedUp|UnrecognizedClient|CredentialsProvider|TokenProvider|HTTP_401)/,
  ],
  ['certificate', /CERT|SELF_SIGNED|^UNABLE_TO_|^ERR_(TLS|SSL)|^EPROTO$/],
  ['unreachable', /^E(CONN|HOST|NET|AI_|NOTFOUND|TIMEDOUT|PIPE)|^(Timeout|Networking)Error$|PROXY/],
  ['bucket', /^(NoSuchBucket|NotFound$)/],
  [
    'busy',
    /^(SlowDown|Throttl|TooManyRequests|RequestLimitExceeded|ServiceUnavailable|InternalError|RequestTimeout|HTTP_(429|5(?!01)))/,
  ],
];

/** To S3, this is a denied request like any other. Only the name of the setting is the same in all its sentences. */
const publicAccessMessage = /\bBlockPublic(Acls|Policy)\b/;
const deniedMessage = /access.?denied|forbidden|not authorized|403/i;

/** Tells what stands in the way from a failure's code, or from its message where the code says nothing. */
export function obstacleOf({ code = '', message }: { code?: string | undefined; message: string }): Obstacle {
  // Its cause can also be a key that is none.
  if (code === 'AuthorizationHeaderMalformed' && /region/i.test(message)) return 'region';
  if (publicAccessMessage.test(message)) return 'publicAccess';
  const known = codes.find(([, pattern]) => pattern.test(code));
  if (known) return known[0];
  return deniedMessage.test(message) ? 'permission' : 'unknown';
}
