/** What a notification says, and the page that it leads to. A tab is named without an `entityId`. */
export interface News {
  category: 'community' | 'content' | 'activity' | 'course' | 'transaction' | 'earnings' | 'system';
  title: string;
  body: string;
  action?: { screen: string; entityId?: string };
}

export interface MemberNotification extends News {
  id: string;
  createdAt: string;
  readAt: string | null;
}
