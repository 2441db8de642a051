/*
 * Offers ready-made bucket policies as plain data, each pairing texts for the user with a function
 * that writes the policy. A template takes the bucket's name, builds one or more statements around
 * its ARN and hands them to policyText, which wraps them in a policy document and returns indented
 * JSON. Nothing is sent to AWS here, and the templates share no state. Values that only the user
 * knows, such as an account or distribution ID, are left in the JSON as placeholders to be
 * replaced by hand before the policy can do its work.
 */
import { arnPartition, bucketArn } from '../../text/s3Addresses.ts';
import { bucketAndObjects } from './bucketAndObjects.ts';
import { policyText } from './policyText.ts';

/** A policy for a common purpose. */
export interface BucketPolicyTemplate {
  id: string;
  name: string;
  description: string;
  useCase: string;
  /** What can go wrong with it. */
  risk?: string;
  /** The policy's text for a bucket. What only the user knows stands in it as a placeholder. */
  template: (given: { bucketName: string }) => string;
}

/**
 * Each template is a function, so arnPartition and bucketArn run when a policy is asked for and
 * not when this module loads. An id has to stay unique within the list for a lookup by id to find
 * the right entry.
 */
export const bucketPolicyTemplates: readonly BucketPolicyTemplate[] = [
  {
    id: 'public-read',
    name: 'Public Read Access',
    description: 'Allows anyone on the internet to read objects from the bucket.',
    useCase: 'Useful for hosting static websites or public assets like images, CSS, and JavaScript files.',
    risk: 'Anyone on the internet can read every object in this bucket. It only takes effect when S3 Block Public Access allows public bucket policies.',
    template: ({ bucketName }) =>
      policyText({
        Sid: 'PublicReadGetObject',
        Effect: 'Allow',
        Principal: '*',
        Action: 's3:GetObject',
        Resource: `${bucketArn(bucketName)}/*`,
      }),
  },
  {
    id: 'cloudfront-oai',
    name: 'CloudFront Origin Access Control (OAC)',
    description:
      'Allows only your CloudFront distribution to read objects, through Origin Access Control (OAC). Replace ACCOUNT_ID with your 12-digit AWS account ID and DISTRIBUTION_ID with the distribution ID.',
    useCase: 'Useful when serving content through CloudFront and want to restrict direct S3 access.',
    // The service principal stands for CloudFront as a whole, whoever owns the distribution. The
    // condition on AWS:SourceArn narrows that to one distribution; without it, a distribution in
    // another account could read the objects too. The region in that ARN is empty because
    // CloudFront is a global service.
    template: ({ bucketName }) =>
      policyText({
        Sid: 'AllowCloudFrontServicePrincipal',
        Effect: 'Allow',
        Principal: { Service: 'cloudfront.amazonaws.com' },
        Action: 's3:GetObject',
        Resource: `${bucketArn(bucketName)}/*`,
        Condition: {
          StringEquals: {
            'AWS:SourceArn': `arn:${arnPartition()}:cloudfront::ACCOUNT_ID:distribution/DISTRIBUTION_ID`,
          },
        },
      }),
  },
  {
    id: 'cross-account-access',
    name: 'Cross-Account Access',
    description: 'Allows another AWS account to access your bucket.',
    useCase: 'Useful for sharing data with partner organizations or separate AWS accounts.',
    // An ARN ending in :root stands for the whole other account, not just its root user. That
    // account must still grant the same actions to its own users and roles through IAM. Reading
    // works on objects and listing works on the bucket, so the statement needs resources of both
    // kinds.
    template: ({ bucketName }) =>
      policyText({
        Sid: 'AllowCrossAccountAccess',
        Effect: 'Allow',
        Principal: { AWS: `arn:${arnPartition()}:iam::ACCOUNT_ID_TO_ALLOW:root` },
        Action: ['s3:GetObject', 's3:ListBucket'],
        Resource: bucketAndObjects(bucketName),
      }),
  },
  {
    id: 'deny-public-access',
    name: 'Deny All Public Access',
    description: 'Explicitly denies all public access to the bucket.',
    useCase: 'Useful for ensuring private data remains private, even if ACLs are misconfigured.',
    risk: "Replace the ACCOUNT_ID placeholder with your own 12-digit account ID. With a wrong value this denies every principal in your account, including you; only the account root user can then remove the policy. AWS services acting on your behalf (such as CloudFront Origin Access Control and log delivery) aren't blocked by this statement; they still need their own Allow statement.",
    // The two condition operators must both match before the Deny applies: the caller is from
    // another account and isn't an AWS service. An anonymous request has no account, which
    // StringNotEquals counts as a match, and IfExists also matches when its key is absent, so such
    // a request is denied. The account placeholder stands in ordinary quotes, so it isn't filled
    // in by JavaScript and reaches the text as written.
    template: ({ bucketName }) =>
      policyText({
        Sid: 'DenyPublicAccess',
        Effect: 'Deny',
        Principal: '*',
        Action: 's3:*',
        Resource: bucketAndObjects(bucketName),
        Condition: {
          StringNotEquals: { 'aws:PrincipalAccount': '${ACCOUNT_ID}' },
          BoolIfExists: { 'aws:PrincipalIsAWSService': 'false' },
        },
      }),
  },
  {
    id: 'allow-specific-ips',
    name: 'Allow Specific IPs',
    description: 'Allows access only from specific IP addresses or ranges.',
    useCase: 'Useful for restricting access to your office network or specific servers.',
    risk: 'Anyone whose requests come from the listed addresses can read and list objects. Replace the example range 203.0.113.0/24 with your own.',
    template: ({ bucketName }) =>
      policyText({
        Sid: 'AllowSpecificIPs',
        Effect: 'Allow',
        Principal: '*',
        Action: ['s3:GetObject', 's3:ListBucket'],
        Resource: bucketAndObjects(bucketName),
        Condition: { IpAddress: { 'aws:SourceIp': '203.0.113.0/24' } },
      }),
  },
  {
    id: 'require-https',
    name: 'Require HTTPS',
    description: 'Requires all requests to use HTTPS (SSL/TLS).',
    useCase: 'Useful for ensuring data in transit is encrypted and preventing man-in-the-middle attacks.',
    // An explicit Deny wins over every Allow, so plain HTTP is refused whatever else is granted.
    // The statement grants nothing by itself: a request over HTTPS still needs an Allow from
    // elsewhere.
    template: ({ bucketName }) =>
      policyText({
        Sid: 'DenyInsecureConnections',
        Effect: 'Deny',
        Principal: '*',
        Action: 's3:*',
        Resource: bucketAndObjects(bucketName),
        Condition: { Bool: { 'aws:SecureTransport': 'false' } },
      }),
  },
  {
    id: 'vpc-endpoint-access',
    name: 'VPC Endpoint Access',
    description: 'Allows access only from a specific VPC endpoint.',
    useCase: 'Useful for restricting S3 access to resources within your VPC.',
    risk: 'Any principal whose requests arrive through the VPC endpoint can read and list objects. Replace vpce-xxxxxxxx with your endpoint ID.',
    // aws:SourceVpce is present only on requests that come through a VPC endpoint. A request over
    // the public internet lacks the key, so StringEquals fails and this statement grants it
    // nothing.
    template: ({ bucketName }) =>
      policyText({
        Sid: 'AllowVPCEndpointAccess',
        Effect: 'Allow',
        Principal: '*',
        Action: ['s3:GetObject', 's3:ListBucket'],
        Resource: bucketAndObjects(bucketName),
        Condition: { StringEquals: { 'aws:SourceVpce': 'vpce-xxxxxxxx' } },
      }),
  },
  {
    id: 'read-write-specific-prefix',
    name: 'Read/Write Specific Prefix',
    description:
      'Allows one IAM role to read, write and delete objects under a single prefix (folder), and to list that prefix. Replace ACCOUNT_ID and ROLE_NAME with the account and role to grant.',
    useCase: 'Useful for granting a team or application access to one folder while keeping the rest private.',
    risk: 'The role can overwrite and delete any object under the prefix. This template never grants public access; do not replace the role with Principal "*".',
    template: ({ bucketName }) => {
      // Shared by both statements, so that the role that may list is the same one that may read
      // and write.
      const Principal = { AWS: `arn:${arnPartition()}:iam::ACCOUNT_ID:role/ROLE_NAME` };
      return policyText(
        {
          Sid: 'AllowReadWritePrefix',
          Effect: 'Allow',
          Principal,
          Action: ['s3:GetObject', 's3:PutObject', 's3:DeleteObject'],
          Resource: `${bucketArn(bucketName)}/shared/*`,
        },
        {
          Sid: 'AllowListBucket',
          Effect: 'Allow',
          Principal,
          Action: 's3:ListBucket',
          Resource: bucketArn(bucketName),
          Condition: { StringLike: { 's3:prefix': 'shared/*' } },
        },
      );
    },
  },
];
