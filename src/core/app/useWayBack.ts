import { useNavigate } from 'react-router';

/** Leads back to the page before this one, or home in a tab that began with it. */
export function useWayBack(home = '/'): () => void {
  const navigate = useNavigate();
  return () => void (window.history.state?.idx > 0 ? navigate(-1) : navigate(home, { replace: true }));
}
