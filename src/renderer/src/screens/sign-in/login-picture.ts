// Loads the vendor's background picture and video for the sign-in pages.

import type { BrandingMedia } from '@shared/routes/account';
import { useEffect, useState } from 'react';
import { api } from '../../lib/api';
import { mediaUrl } from '../../lib/platform';

/** Cached, so that all sign-in pages share one request. */
let loginBranding: Promise<BrandingMedia> | null = null;

/** Resolves once the picture is decoded and can be painted at once. Rejects if it fails to load. */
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
    let isUnmounted = false;
    async function load() {
      loginBranding ??= api.auth.branding('login');
      const { loginImage, loginVideo, loginVideoEnabled } = await loginBranding;
      const picture = mediaUrl(loginImage);
      if (!picture || isUnmounted) return;
      await loadPicture(picture);
      if (!isUnmounted)
        setBackdrop({ picture, video: loginVideoEnabled ? mediaUrl(loginVideo) : null });
    }
    load().catch(() => {
      // This page keeps the default backdrop; the next one retries the request.
      loginBranding = null;
    });
    return () => {
      isUnmounted = true;
    };
  }, []);
  return backdrop;
}
