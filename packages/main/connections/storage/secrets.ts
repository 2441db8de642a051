/** What signs requests besides the access key id. */
export interface Secret {
  secretAccessKey: string;
  sessionToken?: string | undefined;
}

/** A record as it lies in a plain file. */
export type Metadata<Saved> = Omit<Saved, keyof Secret>;

export function secretOf({
  secretAccessKey,
  sessionToken,
}: { [Field in keyof Secret]?: Secret[Field] | undefined }): Secret | undefined {
  return secretAccessKey ? { secretAccessKey, sessionToken } : undefined;
}

export function withoutSecret<Saved extends object>(record: Saved): Metadata<Saved> {
  const { secretAccessKey: _, sessionToken: __, ...metadata } = record as Saved & Partial<Secret>;
  return metadata as Metadata<Saved>;
}

/** Whether two endpoints, as the user wrote them, are the same server; none stands for AWS. */
export function isSameEndpoint(one = '', other = ''): boolean {
  const [first, second] = [one, other].map((text) => URL.parse(text.trim())?.href.replace(/\/$/, '') ?? text);
  return first === second;
}
