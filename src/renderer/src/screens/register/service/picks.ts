// The rules for picking a product's modifiers.
import type { ModifierGroup } from '@shared/routes/catalog';
import type { ModifierSelection } from '@shared/routes/orders';

/** The line's own choices in this group, or else the group's defaults. Returns modifier ids. */
export function initialPicks(group: ModifierGroup, onLine: readonly ModifierSelection[]): string[] {
  const offered = group.modifiers.map(({ id }) => id);
  const own = onLine.filter(({ groupId }) => groupId === group.id);
  // A modifier deleted since then could be neither seen nor unpicked, yet would count as a pick.
  if (own.length > 0)
    return own.map(({ modifierId }) => modifierId).filter((id) => offered.includes(id));
  const defaults = group.modifiers.filter(({ isDefault }) => isDefault === 1);
  return defaults.slice(0, Math.max(1, group.maxSelect)).map(({ id }) => id);
}

export function togglePick(group: ModifierGroup, picks: readonly string[], id: string): string[] {
  if (group.maxSelect === 1) return picks.includes(id) && !group.required ? [] : [id];
  if (picks.includes(id)) return picks.filter((other) => other !== id);
  return picks.length < group.maxSelect ? [...picks, id] : [...picks];
}

/** An optional group has no minimum, whatever its `minSelect`. */
export const isIncomplete = (group: ModifierGroup, picks: readonly string[]): boolean =>
  group.required === 1 && picks.length < Math.max(1, group.minSelect);

/** Copies names and prices, so that later catalogue edits don't change the ticket. */
export const selectionsOf = (group: ModifierGroup, picks: readonly string[]): ModifierSelection[] =>
  picks
    .flatMap((id) => group.modifiers.filter((modifier) => modifier.id === id))
    .map(({ id, name, priceDelta }) => ({
      groupId: group.id,
      groupName: group.name,
      modifierId: id,
      name,
      priceDelta,
    }));
