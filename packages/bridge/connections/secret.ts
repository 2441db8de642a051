/** What signs requests besides the access key id. */
export interface Secret {
  secretAccessKey: string;
  sessionToken?: string | undefined;
}

/** A record that may be shown, or lie in a plain file. */
export type Metadata<Saved> = Omit<Saved, keyof Secret>;

export function withoutSecret<Saved extends object>(record: Saved): Metadata<Saved> {
  const { secretAccessKey: _, sessionToken: __, ...metadata } = record as Saved & Partial<Secret>;
  return metadata as Metadata<Saved>;
}
