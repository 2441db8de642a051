/** Marks the object that one upload has made: a random token that nobody else has. */
export const COMPLETION_TOKEN_METADATA = 'mirelo-upload-token';

/** The SHA-256 of the whole source. */
export const SOURCE_SHA_METADATA = 'mirelo-source-sha256';
