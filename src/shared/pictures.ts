// Size limits for pictures, shared by the window and the main process.

/** Larger pictures are rejected. */
export const IMAGE_UPLOAD_MAX_BYTES = 10 * 1024 * 1024;

/** Larger pictures are compressed to this size before they are stored. */
export const IMAGE_MAX_BYTES = 200 * 1024;
