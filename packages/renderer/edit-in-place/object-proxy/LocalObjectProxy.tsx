interface Props {
  bucketName: string;
  objectKey: string;
  /** Brings it into sight with the keyboard in it. */
  isFocused: boolean;
}

/** Hands an object to a program on this computer. The address works until this is unmounted. */
export function LocalObjectProxy(_: Props) {
  return null;
}
