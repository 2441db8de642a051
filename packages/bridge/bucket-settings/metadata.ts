import { request } from '../declare.ts';

/** An object's metadata and annotations, and the tables in which S3 Metadata gathers them. */
export const metadataRequests = {
  getObjectMetadata: request('getObjectMetadata', 'reads'),
  updateObjectMetadata: request('updateObjectMetadata', 'changes'),
  objectAnnotationsList: request('objectAnnotations:list', 'reads'),
  objectAnnotationsGet: request('objectAnnotations:get', 'reads'),
  objectAnnotationsPut: request('objectAnnotations:put', 'changes'),
  objectAnnotationsDelete: request('objectAnnotations:delete', 'changes'),
  getS3MetadataStatus: request('getS3MetadataStatus', 'reads'),
  enableS3Metadata: request('enableS3Metadata', 'changes'),
  updateS3MetadataAnnotationTable: request('updateS3MetadataAnnotationTable', 'changes'),
};
