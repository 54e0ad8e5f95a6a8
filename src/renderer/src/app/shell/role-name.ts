// Formats a role for display: "room_service" becomes "Room service".
export const roleName = (role: string): string =>
  role.charAt(0).toUpperCase() + role.slice(1).replaceAll('_', ' ');
