import type { AccessCardProps } from '../inspector/cardProps.ts';

interface Props extends AccessCardProps {
  onClose: () => void;
}

/** A bucket's policy, with all that one needs to know while writing it. */
export function PolicyWorkspace({ bucketName }: Props) {
  return bucketName;
}
