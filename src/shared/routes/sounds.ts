// Routes for the notification sound, which comes from the vendor's library.
import type { Call } from './call';

export interface LibrarySound {
  id: string;
  name: string;
  /** In bytes. */
  size: number;
}

/** A sound that was downloaded into the media folder. */
export interface NotificationSound {
  id: string;
  name: string;
  file: string;
  /** Played instead of `file` when present. */
  url?: string;
}

export interface SoundsRoutes {
  'sounds:list': Call<null, LibrarySound[]>;
  'sounds:preview': Call<{ id: string }, NotificationSound>;
  /** A null id selects the built-in chime. */
  'sounds:select': Call<{ id: string | null }, NotificationSound | null>;
}
