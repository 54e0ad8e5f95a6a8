// The picture, and the film, that the vendor puts behind every sign-in page.

import type { BrandingMedia } from '@shared/routes/account';
import { useEffect, useState } from 'react';
import { api } from '../../lib/api';
import { mediaUrl } from '../../lib/platform';

/** One request for all sign-in pages of the window. */
let shared: Promise<BrandingMedia> | null = null;

/** Ready to be painted in one go; a picture that does not load raises. */
function loadPicture(url: string): Promise<void> {
  return new Promise((resolve, reject) => {
    const picture = new Image();
    picture.onload = () =>
      picture.decode().then(
        () => resolve(),
        () => resolve(),
      );
    picture.onerror = () => reject(new Error('The sign-in picture did not load.'));
    picture.src = url;
  });
}

export interface LoginBackdrop {
  picture: string;
  video: string | null;
}

export function useLoginBackdrop(): LoginBackdrop | null {
  const [backdrop, setBackdrop] = useState<LoginBackdrop | null>(null);
  useEffect(() => {
    let gone = false;
    async function load() {
      shared ??= api.auth.branding('login');
      const { loginImage, loginVideo, loginVideoEnabled } = await shared;
      const picture = mediaUrl(loginImage);
      if (!picture || gone) return;
      await loadPicture(picture);
      if (!gone) setBackdrop({ picture, video: loginVideoEnabled ? mediaUrl(loginVideo) : null });
    }
    load().catch(() => {
      // This page keeps its own look; the next one asks again.
      shared = null;
    });
    return () => {
      gone = true;
    };
  }, []);
  return backdrop;
}
