interface Props {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** What the left pane begins with. */
  bucketName?: string;
}

/** Two places side by side: compare them, and bring one to the other. */
export function TwoPaneCompareDialog(_props: Props) {
  return null;
}
