import type { AnnotationEntry } from '@corvane/bridge/bucket-settings/annotations.ts';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { useRead } from '../../requests/index.ts';

const reading = { staleTime: 60_000, refetchOnWindowFocus: false, retries: 0 };

/** What the keys of an object's cached annotation lists begin with. */
export function annotationQueryKey({ bucketName, key }: ObjectAddress) {
  return ['objectAnnotations', bucketName, key];
}

/** What S3 tells of an object's annotations without their content, by name. */
export function useObjectAnnotations({ bucketName, key }: ObjectAddress, enabled: boolean) {
  return useRead({
    ...reading,
    key: annotationQueryKey({ bucketName, key }),
    request: () => api.objectAnnotationsList({ bucketName, key }),
    reason: 'Could not list annotations',
    enabled,
  });
}

/** An annotation's content. It is read anew once the list tells of another one. */
export function useObjectAnnotation({ bucketName, key }: ObjectAddress, { name, eTag }: AnnotationEntry) {
  return useRead({
    ...reading,
    key: ['objectAnnotationContent', bucketName, key, name, eTag],
    request: () => api.objectAnnotationsGet({ bucketName, key, name }),
    reason: 'Could not load the annotation',
  });
}
