// Pages, tabs and dialogs whose code is loaded on first use.
import { type ComponentType, useEffect, useState } from 'react';

export type View<Props = object> = ComponentType<Props> & { preload?: () => void };

/**
 * Returns a component that renders the named export once its module has loaded. React's `lazy` is
 * not used because Suspense holds content back for 300 ms after showing a fallback, while a module
 * loads from disk within the page's fade-in.
 *
 * See `PAGES` for examples.
 */
export function lazyView<Name extends string, Props extends object = object>(
  importModule: () => Promise<NoInfer<Record<Name, ComponentType<Props>>>>,
  name: Name,
): View<Props> {
  let Component: ComponentType<Props> | undefined;
  const load = async () => {
    Component = (await importModule())[name];
  };

  // biome-ignore lint/correctness/noComponentHookFactories: called once per view, at module level.
  function LazyView(props: Props) {
    const [, setIsLoaded] = useState(false);
    const [failure, setFailure] = useState<{ error: unknown }>();
    const isMissing = !Component;
    useEffect(() => {
      if (!isMissing) return;
      load().then(
        () => setIsLoaded(true),
        (error) => setFailure({ error }),
      );
    }, [isMissing]);
    if (failure) throw failure.error;
    return Component ? <Component {...props} /> : null;
  }
  // A failed preload is only logged: opening the view tries again and shows the failure.
  LazyView.preload = () => void load().catch(console.error);
  return LazyView;
}
