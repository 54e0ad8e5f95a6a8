// The role cards of the staff editor, and what the chosen role may do.
import { hasTradeRole, type Role } from '@shared/roles';
import { useApp } from '../../state';
import { ChoiceCard, cx, Icon } from '../../ui';
import { OWNER_ROLE, PRIVILEGES, ROLES, roleLabel } from './roles';

/**
 * Holds no state of its own: a click reports the chosen role, and both the highlighted card and
 * the privilege list follow the `role` that the parent passes back.
 */
export function RolePicker({ role, onChange }: { role: Role; onChange: (role: Role) => void }) {
  // Settings can be absent, in which case the cards are filtered as for a retail shop.
  const businessType = useApp((app) => app.settings?.businessType) ?? 'retail';
  const isOwner = role === 'owner';
  // The owner sees a single disabled card, so that role can't be exchanged for another one here.
  // Everybody else chooses among the roles that `hasTradeRole` accepts for the business type. If
  // the current role is filtered out, no card is marked as active, but the list below still
  // describes that role.
  const cards = isOwner
    ? [OWNER_ROLE]
    : ROLES.filter(({ value }) => hasTradeRole(businessType, value));
  return (
    <>
      <div className="grid gap-2.5 sm:grid-cols-2">
        {cards.map(({ value, label, detail, icon }) => (
          <ChoiceCard
            key={value}
            active={value === role}
            disabled={isOwner}
            onClick={() => onChange(value)}
            className="flex flex-col gap-1 p-3 disabled:opacity-100!"
          >
            <span className="flex w-full items-center gap-2 font-semibold">
              <Icon name={icon} size={16} className="text-brand-ink" />
              <span className="flex-1">{label}</span>
              {value === role && <Icon name="check" size={16} className="text-brand-ink" />}
            </span>
            <span className="text-xs leading-snug text-muted">{detail}</span>
          </ChoiceCard>
        ))}
      </div>
      <div className="rounded-field border border-line bg-raised px-3.5 py-3">
        <h4 className="text-xs font-bold text-muted">Terminal privileges · {roleLabel(role)}</h4>
        <ul className="mt-1.5">
          {PRIVILEGES[role]?.map(({ label, value, allowed }) => (
            <li
              key={label}
              className={cx(
                'flex items-center gap-2 py-1 text-sm',
                allowed ? 'text-brand-ink' : 'text-muted',
              )}
            >
              <Icon name={allowed ? 'check' : 'lock'} size={14} />
              <span className="flex-1 text-ink">{label}</span>
              <span className="font-semibold">{value}</span>
            </li>
          ))}
        </ul>
      </div>
    </>
  );
}
