/**
 * Holds sample bucket statements under readable names. The tests of the statement form run over
 * all of them with `Object.entries`, so each name also shows up in a test title, and a few tests
 * pick a sample by its name, so a renamed key has to change there too. The samples differ in what
 * a round trip through the form could flatten: one text or a list of one, the order of the keys,
 * elements named by their opposite, two kinds of principal at once, and an unknown element such as
 * `x-note`. `as const` keeps the literal types and makes the samples readonly for the compiler,
 * not at run time.
 */
const account = 'arn:aws:iam::123456789012';
/**
 * Names the objects but not the bucket, so a sample about both lists `arn:aws:s3:::films` as well.
 * It stands bare in some samples and as a list of one in others: the form shows both as the same
 * single line, and an untouched Resource must keep the shape that it had.
 */
const objects = 'arn:aws:s3:::films/*';

/** One statement of each kind that buckets have in real life, for tests. */
export const realStatements = {
  'CloudFront with origin access control': {
    Sid: 'AllowCloudFront',
    Effect: 'Allow',
    Principal: { Service: 'cloudfront.amazonaws.com' },
    Action: 's3:GetObject',
    Resource: objects,
    Condition: { StringEquals: { 'AWS:SourceArn': 'arn:aws:cloudfront::123456789012:distribution/E1' } },
  },
  'CloudFront with a legacy identity': {
    Sid: '1',
    Effect: 'Allow',
    Principal: { AWS: 'arn:aws:iam::cloudfront:user/CloudFront Origin Access Identity E1' },
    Action: ['s3:GetObject'],
    Resource: [objects],
  },
  'other accounts with an external id': {
    Effect: 'Allow',
    Principal: { AWS: [`${account}:root`, `${account}:role/reader`, 'AIDACKCEVSQ6C2EXAMPLE'] },
    Action: ['s3:GetObjectVersion', 's3:GetObject', 's3:getobjecttagging'],
    Resource: [objects, 'arn:aws:s3:::films'],
    Condition: {
      StringEquals: { 'sts:ExternalId': '42' },
      DateLessThan: { 'aws:CurrentTime': '2030-01-01T00:00:00Z' },
    },
  },
  'web identities': {
    Sid: 'Oidc',
    Effect: 'Allow',
    Principal: { Federated: [`${account}:oidc-provider/id.example`, 'cognito-identity.amazonaws.com'] },
    Action: 's3:*',
    Resource: 'arn:aws:s3:::films/${cognito-identity.amazonaws.com:sub}/*',
    Condition: { StringLike: { 'id.example:sub': 'team:*' } },
  },
  'a canonical user': {
    Sid: 'Partner',
    Effect: 'Allow',
    Principal: { CanonicalUser: '79a59df900b949e55d96a1e698fbacedfd6e09d98eacf8f8d5218e7cd47ef2be' },
    Action: 's3:GetObject',
    Resource: objects,
  },
  'an account and a service at once': {
    Sid: 'Both',
    Effect: 'Allow',
    Principal: { AWS: ['123456789012'], Service: ['logging.s3.amazonaws.com'] },
    Action: ['s3:PutObject'],
    Resource: objects,
  },
  'all but the administrators are shut out': {
    Sid: 'OnlyAdministrators',
    Effect: 'Deny',
    NotPrincipal: { AWS: [`${account}:role/admin`, `${account}:root`] },
    Action: 's3:*',
    Resource: ['arn:aws:s3:::films', objects],
  },
  'all but reading is denied': {
    Resource: objects,
    NotAction: ['s3:GetObject', 's3:ListBucket'],
    Principal: { AWS: '*' },
    Effect: 'Deny',
    Sid: 'ReadOnly',
  },
  'all but one folder is denied': {
    Sid: 'OneFolder',
    Effect: 'Deny',
    Principal: '*',
    Action: 's3:PutObject',
    NotResource: 'arn:aws:s3:::films/incoming/*',
  },
  'only the organization': {
    Sid: 'Organization',
    Effect: 'Deny',
    Principal: '*',
    Action: 's3:*',
    Resource: [objects],
    Condition: {
      StringNotEquals: { 'aws:PrincipalOrgID': ['o-1', 'o-2'] },
      BoolIfExists: { 'aws:PrincipalIsAWSService': 'false' },
    },
  },
  'names in other scripts, and elements that nobody knows': {
    Sid: 'Фильмы',
    Effect: 'Allow',
    Principal: { AWS: account },
    Action: 's3:GetObject',
    Resource: 'arn:aws:s3:::films/映画/ü \u202e*',
    'x-note': [{ Sid: null }],
  },
} as const;
