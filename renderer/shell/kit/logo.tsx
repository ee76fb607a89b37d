/** The product's mark: an awning and a receipt that make a T. */
export const Logo = ({ className }: { className?: string }) => (
  <svg viewBox="0 0 64 64" className={className} aria-hidden="true">
    <rect width="64" height="64" rx="15" fill="#2f44bc" />
    <path
      d="M17 14h9.5v14.25a4.25 4.25 0 0 1-8.5 0zM37.5 14H47l-.5 14.25a4.25 4.25 0 0 1-8.5 0z"
      fill="#fbc63c"
    />
    <path
      d="M9 14h9v14.25a4.5 4.5 0 0 1-9 0zM46 14h9v14.25a4.5 4.5 0 0 1-9 0zM26 14h12v39l-3-3-3 3-3-3-3 3z"
      fill="#fff"
    />
  </svg>
)
