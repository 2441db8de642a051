interface Props {
  bucketName: string;
  objectKey: string;
  /** Opens Time Travel for the folder. */
  onOpenTimeTravel: () => void;
}

/** The newest versions of an object, and what can be done with them. */
export function InspectorVersionsSection(_: Props) {
  return null;
}
