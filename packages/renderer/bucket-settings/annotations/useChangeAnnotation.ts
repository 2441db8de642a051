import type { AnnotationEntry } from '@corvane/bridge/bucket-settings/annotations.ts';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { useQueryClient } from '@tanstack/react-query';
import { useChange } from '../../requests/index.ts';
import { formatCount } from '../../text/formatNumbers.ts';
import { codePointUtf8Bytes } from './annotationFaults.ts';
import { annotationQueryKey } from './useAnnotations.ts';

interface Annotation extends ObjectAddress {
  name: string;
  /** The object's; none while it is not known. */
  objectETag: string | undefined;
}

interface AnnotationToSave extends Annotation {
  payload: string;
  /** What had this name when the user began to write; nothing for a new one. */
  replaced: AnnotationEntry | undefined;
}

/** Somebody else has written or deleted the annotation since the user has seen it. Nothing was saved. */
export class AnnotationChanged extends Error {
  override readonly name = 'AnnotationChanged';
  /** What has the name now. */
  readonly entry: AnnotationEntry | undefined;

  constructor(entry: AnnotationEntry | undefined) {
    super(
      entry ? 'An annotation with this name exists. Edit it instead.' : 'This annotation no longer exists.',
    );
    this.entry = entry;
  }
}

/** Writes an annotation after the review of costs and permissions. */
export function usePutObjectAnnotation() {
  const showList = useShowList();
  return useChange({
    async request({ replaced, ...annotation }: AnnotationToSave) {
      const { bucketName, key, name } = annotation;
      // S3 itself replaces whatever has the name.
      const listed = await api.objectAnnotationsList({ bucketName, key, prefix: name });
      if (!listed.success) return listed;
      const entry = listed.annotations.find((entry) => entry.name === name);
      if (!entry !== !replaced || entry?.eTag !== replaced?.eTag) throw new AnnotationChanged(entry);
      return api.objectAnnotationsPut({ ...annotation, confirm: true });
    },
    reason: 'Could not save the annotation',
    name: 'Annotation',
    review: ({ bucketName, key, name, payload, objectETag, replaced }) => {
      const bytes = formatCount(codePointUtf8Bytes(payload));
      return {
        operation: 's3-object-mutation',
        resource: `s3://${bucketName}/${key} → annotation "${name}"`,
        usage: { requestCount: 1 },
        permissions: ['s3:PutObjectAnnotation'],
        details: [
          `${replaced ? 'Replaces' : 'Adds'} annotation "${name}" (${bytes} bytes) with one PutObjectAnnotation request.`,
          'Annotation storage is billed at S3 Standard rates, even when the object is in an archive storage class.',
          objectETag
            ? "The write is conditional on the object's current ETag, so it fails if the object was replaced since it was loaded."
            : 'The object ETag is not loaded yet, so the write is not conditional.',
          'If the bucket has an S3 Metadata annotation table, AWS updates it within about an hour.',
        ],
      };
    },
    touches: refusedWith,
    show: (_, annotation) => showList(annotation),
  });
}

/** Deletes an annotation for good. */
export function useDeleteObjectAnnotation() {
  const showList = useShowList();
  return useChange({
    request: (annotation: Annotation) => api.objectAnnotationsDelete({ ...annotation, confirm: true }),
    reason: 'Could not delete the annotation',
    touches: refusedWith,
    show: (_, annotation) => showList(annotation),
  });
}

/** What may be old when a change has failed: the object may have been replaced, and the next try needs its new ETag. */
function refusedWith({ bucketName, key }: ObjectAddress) {
  return [annotationQueryKey({ bucketName, key }), ['objectMetadata', bucketName, key]];
}

/** Reads the list again, and waits for it: the dialog closes over what is true by then. */
function useShowList() {
  const queryClient = useQueryClient();
  return (object: ObjectAddress) => queryClient.invalidateQueries({ queryKey: annotationQueryKey(object) });
}
