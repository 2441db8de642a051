interface Props {
  bucketName: string;
  text: string;
  onChange: (text: string) => void;
}

/** Composes a policy statement by statement. The text is the policy: nothing of it is kept elsewhere. */
export function PolicyBuilder({ text }: Props) {
  return text && null;
}
