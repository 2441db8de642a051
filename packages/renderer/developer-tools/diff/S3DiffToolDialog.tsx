interface Props {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** What the left side begins with. */
  bucketName?: string;
  objectKey?: string;
  initialTab?: 'object-diff' | 'bucket-diff';
}

/** Compares two objects line by line, or what lies in two buckets. */
export function S3DiffToolDialog(_props: Props) {
  return null;
}
