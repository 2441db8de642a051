/*
 * Creates one of six kinds of shared CloudFront resource from a configuration that arrives as
 * unknown data. A table gives each kind its schema, its create call and, where names are unique,
 * the list to search. Confirmation, shape, type and members are checked in that order before
 * anything is sent. The create call then goes through sendOrLook, along with a way to find the
 * resource by name in case it was made after all.
 */
import type { CloudFront } from '@aws-sdk/client-cloudfront';
import type {
  SpecialistLists,
  SpecialistResourceType,
} from '@corvane/bridge/delivery/specialistResources.ts';
import { NormalizedSchema } from '@smithy/core/schema';
import { requireConfirmation, requireInput } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { requireKnown } from '../cloudfront/requireKnown.ts';
import { sendOrLook } from '../cloudfront/sendOrLook.ts';
import { listCategory } from './listResources.ts';

interface Created {
  resource: unknown;
  eTag: string | undefined;
}

interface Kind {
  /** By which the client knows the members of the configuration. */
  schema:
    | 'CachePolicyConfig$'
    | 'OriginRequestPolicyConfig$'
    | 'ResponseHeadersPolicyConfig$'
    | 'CreateRealtimeLogConfigRequest$'
    | 'FieldLevelEncryptionConfig$'
    | 'ContinuousDeploymentPolicyConfig$';
  /** Where one is found again whose name nothing else may have. */
  category?: keyof SpecialistLists;
  /**
   * Typed never so that entries with different configuration types fit one table; the caller casts
   * after checking the configuration.
   */
  create: (cloudFront: CloudFront, config: never) => Promise<Created>;
}

const kinds: Record<SpecialistResourceType, Kind> = {
  'cache-policy': {
    schema: 'CachePolicyConfig$',
    category: 'cachePolicies',
    async create(cloudFront, CachePolicyConfig) {
      const { CachePolicy, ETag } = await cloudFront.createCachePolicy({ CachePolicyConfig });
      return { resource: CachePolicy, eTag: ETag };
    },
  },
  'origin-request-policy': {
    schema: 'OriginRequestPolicyConfig$',
    category: 'originRequestPolicies',
    async create(cloudFront, OriginRequestPolicyConfig) {
      const made = await cloudFront.createOriginRequestPolicy({ OriginRequestPolicyConfig });
      return { resource: made.OriginRequestPolicy, eTag: made.ETag };
    },
  },
  'response-headers-policy': {
    schema: 'ResponseHeadersPolicyConfig$',
    category: 'responseHeadersPolicies',
    async create(cloudFront, ResponseHeadersPolicyConfig) {
      const made = await cloudFront.createResponseHeadersPolicy({ ResponseHeadersPolicyConfig });
      return { resource: made.ResponseHeadersPolicy, eTag: made.ETag };
    },
  },
  'realtime-log': {
    schema: 'CreateRealtimeLogConfigRequest$',
    category: 'realtimeLogConfigs',
    // Unlike its neighbours, this call takes the configuration itself as the request, without a
    // wrapping member.
    async create(cloudFront, request) {
      const { RealtimeLogConfig } = await cloudFront.createRealtimeLogConfig(request);
      // Real-time log configurations have no ETag in CloudFront.
      return { resource: RealtimeLogConfig, eTag: undefined };
    },
  },
  'field-encryption': {
    schema: 'FieldLevelEncryptionConfig$',
    // This kind has no category, since its configuration carries no name to search for. The same
    // goes for continuous deployment below.
    async create(cloudFront, FieldLevelEncryptionConfig) {
      const made = await cloudFront.createFieldLevelEncryptionConfig({ FieldLevelEncryptionConfig });
      return { resource: made.FieldLevelEncryption, eTag: made.ETag };
    },
  },
  'continuous-deployment': {
    schema: 'ContinuousDeploymentPolicyConfig$',
    async create(cloudFront, ContinuousDeploymentPolicyConfig) {
      const made = await cloudFront.createContinuousDeploymentPolicy({ ContinuousDeploymentPolicyConfig });
      return { resource: made.ContinuousDeploymentPolicy, eTag: made.ETag };
    },
  },
};

/** Makes something that distributions can share. It is attached to none yet. */
export async function createResource(
  cloudFront: CloudFront,
  { type, config, confirm }: Record<'type' | 'config' | 'confirm', unknown>,
): Promise<Created> {
  requireConfirmation(confirm, 'Review and confirm specialist resource creation');
  requireInput(isRecord(config), 'Configuration must be a JSON object', 'ValidationError');
  // Object.hasOwn keeps inherited keys out: "toString" is in every object but is no type here.
  requireInput(
    typeof type === 'string' && Object.hasOwn(kinds, type),
    'Unsupported CloudFront specialist resource type',
    'ValidationError',
  );
  const { schema, category, create } = kinds[type as SpecialistResourceType];
  // Loaded on demand, as the schemas are needed as values while the import at the top is for types
  // alone.
  const schemas = await import('@aws-sdk/client-cloudfront');
  requireKnown(config, NormalizedSchema.of(schemas[schema]));
  return await sendOrLook(
    () => create(cloudFront, config as never),
    async () => {
      // Without a category found stays undefined, and the search reports nothing.
      const found = category && (await listCategory(cloudFront, category));
      const resource = found?.find((each) => nameIn(each) === config.Name);
      // List entries come without an ETag, so a resource found this way is returned with none.
      return resource ? { resource, eTag: undefined } : undefined;
    },
  );
}

/** Lists have a resource's name one or two levels deep. */
function nameIn(resource: unknown): unknown {
  if (!isRecord(resource)) return undefined;
  // Its own Name wins; otherwise the first name found among its members counts. For { Type:
  // 'custom', CachePolicy: { CachePolicyConfig: { Name: 'short' } } } the string gives undefined
  // and the nested records lead to 'short'.
  return resource.Name ?? Object.values(resource).map(nameIn).find(Boolean);
}
