interface Props {
  bucketName: string;
  objectKey: string;
  onOpenTaggingModal: () => void;
}

/** An object's tags in the Inspector, where they can be changed in place. Mount it anew for each object. */
export function InlineTagEditor(_: Props) {
  return null;
}
