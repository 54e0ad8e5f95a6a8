// The kitchen page: the live board, the past orders, and the kitchen's menu.
import { hasKitchen, isInTeam } from '@shared/kitchen';
import type { Role } from '@shared/roles';
import type { KitchenTicket } from '@shared/routes/kitchen';
import { useState } from 'react';
import { useKitchenQueue } from '../../features/kitchen/queue';
import { useApp, useOpened } from '../../state';
import { Button, EmptyState, Loaded, Page, Segmented, type SegmentedOption } from '../../ui';
import { MenuPanel } from './MenuPanel';
import { PastOrders } from './PastOrders';
import { SendBackModal } from './SendBackModal';
import { TicketCard, TicketGrid } from './TicketCard';

type Tab = 'orders' | 'past' | 'menu';

function isOnBoard({ state }: KitchenTicket, role: Role): boolean {
  if (state === 'served') return isInTeam(role, 'service');
  return state !== 'bill_requested' || isInTeam(role, 'counter');
}

export function KitchenPage() {
  const isAvailable = useApp((app) => hasKitchen(app.settings?.businessType));
  const role = useApp((app) => app.user?.role);
  if (isAvailable && role) return <Kitchen role={role} />;
  return (
    <EmptyState
      className="flex-1"
      icon="coffee"
      title="Kitchen is not available"
      detail="Use Restaurant/Cafe or Hotel mode."
    />
  );
}

function Kitchen({ role }: { role: Role }) {
  const queue = useKitchenQueue();
  const [tab, setTab] = useState<Tab>('orders');
  const [returning, openReturn, closeReturn] = useOpened<KitchenTicket>();
  const board = (queue.data ?? []).filter((ticket) => isOnBoard(ticket, role));

  const tabs: SegmentedOption<Tab>[] = [
    { value: 'orders', label: board.length > 0 ? `Orders (${board.length})` : 'Orders' },
    { value: 'past', label: 'Past orders' },
  ];
  if (isInTeam(role, 'kitchen')) tabs.push({ value: 'menu', label: 'Menu & stock' });

  return (
    <Page
      title="Kitchen & service"
      subtitle="Orders move from preparation to service, then to the counter."
      crumbs={false}
      bodyKey={tab}
      actions={
        <>
          <Segmented
            aria-label="View"
            className="narrow:flex-1 narrow:*:flex-auto narrow:*:px-2"
            value={tab}
            onChange={setTab}
            options={tabs}
          />
          <Button
            icon="refresh"
            className="narrow:w-10 narrow:px-0"
            onClick={() => void queue.reload()}
          >
            <span className="narrow:sr-only">Refresh</span>
          </Button>
        </>
      }
    >
      {tab === 'menu' && <MenuPanel />}
      {tab === 'past' && <PastOrders current={board.map(({ orderId }) => orderId)} />}
      {tab === 'orders' && (
        <Loaded
          load={queue}
          isEmpty={() => board.length === 0}
          empty={
            <EmptyState
              className="flex-1"
              icon="coffee"
              title="No orders in progress"
              detail="New orders appear here. Finished ones are in Past orders."
            />
          }
        >
          {() => (
            <TicketGrid label="Orders in progress">
              {board.map((ticket, position) => (
                <TicketCard
                  key={ticket.orderId}
                  ticket={ticket}
                  position={position}
                  role={role}
                  onMoved={queue.refresh}
                  onSendBack={() => openReturn(ticket)}
                />
              ))}
            </TicketGrid>
          )}
        </Loaded>
      )}
      <SendBackModal
        ticket={returning}
        onClose={closeReturn}
        onDone={() => {
          closeReturn();
          void queue.refresh();
        }}
      />
    </Page>
  );
}
