import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';
import type { VersionedAddress } from '../objects/browsing.ts';

export const MAX_ANNOTATIONS_PER_OBJECT = 1000;
/** Of an annotation's text, in UTF-8. */
export const ANNOTATION_MAX_BYTES = 1024 ** 2;

/** A named text that S3 keeps beside an object. */
export interface AnnotationEntry {
  name: string;
  /** In bytes. */
  size: number;
  /** ISO text in UTC. */
  lastModified?: string | undefined;
  eTag?: string | undefined;
  checksumAlgorithms?: string[] | undefined;
  replicationStatus?: string | undefined;
}

interface ObjectVersion {
  objectVersionId?: string | undefined;
}

interface AnnotationChange extends VersionedAddress {
  name: string;
  /** The ETag of the object as the user sees it: another one that has taken its key is left alone. */
  objectETag?: string | undefined;
  confirm: boolean;
}

/** Only AWS has annotations. */
export const annotationRequests = {
  objectAnnotationsList: request<
    VersionedAddress & { prefix?: string | undefined },
    Answer<ObjectVersion & { annotations: AnnotationEntry[]; truncated: boolean }>
  >('objectAnnotations:list', 'reads'),
  objectAnnotationsGet: request<
    VersionedAddress & { name: string },
    Answer<
      ObjectVersion & Pick<AnnotationEntry, 'name' | 'size' | 'eTag' | 'lastModified'> & { payload: string }
    >
  >('objectAnnotations:get', 'reads'),
  objectAnnotationsPut: request<
    AnnotationChange & { payload: string },
    Answer<ObjectVersion & Pick<AnnotationEntry, 'name' | 'size' | 'eTag'>>
  >('objectAnnotations:put', 'changes'),
  objectAnnotationsDelete: request<AnnotationChange, Answer>('objectAnnotations:delete', 'changes'),
};
