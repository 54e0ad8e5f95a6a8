// How large a picture may be, in bytes.

/** The largest picture accepted at all. */
export const IMAGE_UPLOAD_MAX_BYTES = 10 * 1024 * 1024;

/** The largest picture stored as it came; of anything larger a smaller copy is stored. */
export const IMAGE_MAX_BYTES = 200 * 1024;
