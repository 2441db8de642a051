/*
 * Holds a starting configuration for each kind of CloudFront resource, together with the right
 * needed to create it. The record is typed by the resource kinds, so a new kind does not compile
 * until it has a template. Times are in seconds: the cache policy keeps objects for a day by
 * default (86400) and at most 365 days (31536000). The continuous deployment template starts
 * disabled, with a weight of 0.01, which is one percent of the traffic.
 */
import type { SpecialistResourceType } from '@corvane/bridge/delivery/specialistResources.ts';

interface Template {
  /** The right that creates one. */
  permission: string;
  /**
   * Typed loosely because each kind has its own shape, so the compiler does not notice a misspelt
   * field in a template.
   */
  config: object;
}

/**
 * An empty list in CloudFront's form, where the quantity has to agree with the number of items.
 * Both field encryption profiles refer to this same object, so changing it in place would alter
 * both.
 */
const none = { Quantity: 0, Items: [] };
/**
 * Spread into the templates that carry a comment; the real-time log and continuous deployment ones
 * have none.
 */
const created = { Comment: 'Created by Corvane' };
/**
 * Used at two depths: within the cache key parameters it keeps cookies, headers and query strings
 * out of the key, and at the top of the origin request policy it adds none of them to what is
 * forwarded.
 */
const nothing = {
  CookiesConfig: { CookieBehavior: 'none' },
  HeadersConfig: { HeaderBehavior: 'none' },
  QueryStringsConfig: { QueryStringBehavior: 'none' },
};

/** What to begin with for each kind of resource. The account 123456789012 is to be replaced. */
export const cloudFrontResourceTemplates: Record<SpecialistResourceType, Template> = {
  'cache-policy': {
    permission: 'cloudfront:CreateCachePolicy',
    config: {
      Name: 'corvane-cache-policy',
      ...created,
      DefaultTTL: 86400,
      MaxTTL: 31536000,
      MinTTL: 0,
      ParametersInCacheKeyAndForwardedToOrigin: {
        EnableAcceptEncodingGzip: true,
        EnableAcceptEncodingBrotli: true,
        ...nothing,
      },
    },
  },
  'origin-request-policy': {
    permission: 'cloudfront:CreateOriginRequestPolicy',
    config: { Name: 'corvane-origin-request-policy', ...created, ...nothing },
  },
  'response-headers-policy': {
    permission: 'cloudfront:CreateResponseHeadersPolicy',
    config: {
      Name: 'corvane-security-headers',
      ...created,
      SecurityHeadersConfig: {
        ContentTypeOptions: { Override: true },
        FrameOptions: { FrameOption: 'DENY', Override: true },
        ReferrerPolicy: { ReferrerPolicy: 'strict-origin-when-cross-origin', Override: true },
        StrictTransportSecurity: {
          AccessControlMaxAgeSec: 31536000,
          IncludeSubdomains: true,
          Preload: true,
          Override: true,
        },
      },
    },
  },
  'realtime-log': {
    permission: 'cloudfront:CreateRealtimeLogConfig',
    config: {
      Name: 'mirelo-realtime-log',
      SamplingRate: 100,
      Fields: ['timestamp', 'c-ip', 'cs-method', 'cs-uri-stem', 'sc-status'],
      EndPoints: [
        {
          StreamType: 'Kinesis',
          KinesisStreamConfig: {
            RoleARN: 'arn:aws:iam::123456789012:role/CloudFrontRealtimeLogs',
            StreamARN: 'arn:aws:kinesis:us-east-1:123456789012:stream/cloudfront-logs',
          },
        },
      ],
    },
  },
  'field-encryption': {
    permission: 'cloudfront:CreateFieldLevelEncryptionConfig',
    config: {
      CallerReference: 'replace-with-unique-reference',
      ...created,
      QueryArgProfileConfig: { ForwardWhenQueryArgProfileIsUnknown: false, QueryArgProfiles: none },
      ContentTypeProfileConfig: { ForwardWhenContentTypeIsUnknown: true, ContentTypeProfiles: none },
    },
  },
  'continuous-deployment': {
    permission: 'cloudfront:CreateContinuousDeploymentPolicy',
    config: {
      Enabled: false,
      StagingDistributionDnsNames: { Quantity: 1, Items: ['d111111abcdef8.cloudfront.net'] },
      TrafficConfig: {
        Type: 'SingleWeight',
        SingleWeightConfig: { Weight: 0.01, SessionStickinessConfig: { IdleTTL: 300, MaximumTTL: 3600 } },
      },
    },
  },
};
