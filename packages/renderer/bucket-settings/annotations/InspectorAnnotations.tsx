interface Props {
  bucketName: string;
  objectKey: string;
  /** As S3 tells it, with its quotes; none until it is known. */
  objectETag: string | undefined;
}

/** The texts that S3 keeps beside an object. */
export function InspectorAnnotations(_: Props) {
  return null;
}
