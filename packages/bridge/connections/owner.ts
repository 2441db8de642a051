/** Whose work something is: nobody else may go on with it or throw it away. It is stored: fields keep their names. */
export interface Owner {
  /** The fingerprint of the signed-in identity. */
  identity: string;
  /** The origin of a compatible server's endpoint, or "aws". */
  endpoint: string;
  profileName: string | null;
}

/** An owner as a record names it. Records of earlier versions do not tell all of it. */
export type RecordedOwner = { [Field in keyof Owner]?: Owner[Field] | undefined };
