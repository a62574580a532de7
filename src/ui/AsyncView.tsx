import type { ReactNode } from 'react';
import { Button } from './Button';
import { ErrorState } from './ErrorState';
import { isUnread } from './isUnread';
import { Notice } from './Notice';
import { SkeletonRows } from './Skeleton';

/** The answer of `useQuery`, or anything of the same shape. */
export interface Loadable<T> {
  data: T | undefined;
  isError: boolean;
  isFetching: boolean;
  /** Waits for a connection. */
  isPaused?: boolean;
  refetch: () => unknown;
}

interface AsyncViewProps<T> {
  query: Loadable<T>;
  /** In the shape of what comes; rows of a list by default. */
  loading?: ReactNode;
  /** Shown when the answer holds nothing (an empty list, or what `isEmpty` says). */
  empty?: ReactNode;
  isEmpty?: (data: T) => boolean;
  /** What could not be loaded: "Daftar siswa belum bisa dimuat". */
  errorTitle?: string;
  children: (data: T) => ReactNode;
}

/** The four faces of everything that is loaded: loading, empty, failed, filled. Keeps older data when a refresh fails. */
export function AsyncView<T>({
  query,
  loading = <SkeletonRows />,
  empty,
  isEmpty = data => Array.isArray(data) && data.length === 0,
  errorTitle,
  children,
}: AsyncViewProps<T>) {
  const { data, isError, isFetching, refetch } = query;
  if (data === undefined) {
    if (!isUnread(query)) return loading;
    return <ErrorState title={errorTitle} busy={isFetching} onRetry={() => refetch()} />;
  }
  const isNone = isEmpty(data);
  return (
    <>
      {isError && (
        <Notice
          tone="attention"
          className="m-3"
          action={
            <Button size="sm" busy={isFetching} onClick={() => refetch()}>
              Coba lagi
            </Button>
          }
        >
          Belum bisa diperbarui.{!isNone && ' Yang tampil adalah data terakhir.'}
        </Notice>
      )}
      {empty && isNone ? empty : children(data)}
    </>
  );
}
