/** The two speech bubbles of WeChat. */
export function WeChatIcon() {
  return (
    <svg viewBox="0 0 24 24" width="24" height="24" fill="currentColor" fillRule="evenodd" aria-hidden>
      <path d="M9 4C4.9 4 1.6 6.7 1.6 10.1c0 1.9 1 3.6 2.7 4.7l-.7 2.1 2.5-1.3c.8.3 1.7.5 2.7.5-.2-.6-.3-1.2-.3-1.8 0-3.3 3.1-5.9 6.9-5.9h.6C15.3 5.8 12.4 4 9 4ZM6.5 7.1a1 1 0 1 1 0 2 1 1 0 0 1 0-2Zm5 0a1 1 0 1 1 0 2 1 1 0 0 1 0-2Z" />
      <path d="M22.4 14.3c0-2.8-2.8-5-6.1-5s-6.1 2.2-6.1 5 2.8 5 6.1 5c.7 0 1.4-.1 2-.3l2 1.1-.5-1.8c1.6-.9 2.6-2.4 2.6-4Zm-8.1-2.4a.8.8 0 1 1 0 1.6.8.8 0 0 1 0-1.6Zm4 0a.8.8 0 1 1 0 1.6.8.8 0 0 1 0-1.6Z" />
    </svg>
  )
}
